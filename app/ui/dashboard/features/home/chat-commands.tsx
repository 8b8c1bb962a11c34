import { CHAT_COMMANDS } from '#contracts/chat-commands.ts'

/** Choose Your Path has its commands on its own card. */
const { 'Choose Your Path': _path, 'Spotify Requests': songs, ...games } = CHAT_COMMANDS
const GROUPS = {
  ...games,
  'Custom Commands': 'A trigger of your own, and an automatic reply.',
  'Spotify Requests': songs,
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
