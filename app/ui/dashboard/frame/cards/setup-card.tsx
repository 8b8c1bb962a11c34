interface SetupCardProps {
  /** Of the game, as in "Chat Battle". */
  name: string
  commands: ReadonlyArray<readonly [command: string, effect: string]>
  hints: readonly string[]
}

/** How a chat game is played and set up. It is the `Beside` of the game's card. */
export function SetupCard({ name, commands, hints }: SetupCardProps) {
  return (
    <aside class="card setup-card" aria-label={`${name} setup`}>
      <h2>{name}!</h2>
      <dl>
        {commands.map(([command, effect]) => (
          <div key={command}>
            <dt>{command}</dt>
            <dd>{effect}</dd>
          </div>
        ))}
      </dl>
      <ol class="soft">
        {hints.map(hint => (
          <li key={hint}>{hint}</li>
        ))}
      </ol>
    </aside>
  )
}
