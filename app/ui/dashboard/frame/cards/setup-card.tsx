import type { CommandGroup, CommandOf } from '#contracts/chat-commands.ts'

interface SetupCardProps<Game extends CommandGroup> {
  name: Game
  /** What each does, in this order. */
  commands: Record<CommandOf<Game>, string>
  hints: readonly string[]
}

/** How a chat game is played and set up. It is the `Beside` of the game's card. */
export function SetupCard<Game extends CommandGroup>({ name, commands, hints }: SetupCardProps<Game>) {
  return (
    <aside class="card setup-card" aria-label={`${name} setup`}>
      <h2>{name}!</h2>
      <dl>
        {Object.entries<string>(commands).map(([command, effect]) => (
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
