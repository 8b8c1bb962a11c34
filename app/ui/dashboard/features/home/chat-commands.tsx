const GROUPS = {
  'Chat Battle': ['!chat start', '!join', '!chat stop'],
  'Boss Battle': ['!boss start', '!boss stop', '!boss skip', '!boss status', '!top'],
  'Custom Commands': 'A trigger of your own, and an automatic reply.',
  'Spotify Requests': ['!play', '!skip'],
}

export function ChatCommands() {
  return (
    <section class="card stack home-commands">
      <header>
        <h2>Chat Commands</h2>
        <p class="soft">Commands Zintra responds to in chat.</p>
      </header>
      <dl>
        {Object.entries(GROUPS).map(([name, commands]) => (
          <div key={name}>
            <dt>{name}</dt>
            <dd>
              {typeof commands === 'string'
                ? commands
                : commands.map(command => <code key={command}>{command}</code>)}
            </dd>
          </div>
        ))}
      </dl>
    </section>
  )
}
