import { commandText } from './command-text.ts'

/**
 * What viewers can type. From here come the list on Home, the triggers that a streamer can't take, and what the compiler
 * asks of whoever obeys and explains.
 */
export const CHAT_COMMANDS = {
  'Chat Battle': ['!chat start', '!join', '!chat stop'],
  'Boss Battle': ['!boss start', '!boss stop', '!boss skip', '!boss status', '!top'],
  'Choose Your Path': ['!path start', '!path stop', '!left', '!right'],
  'Spotify Requests': ['!play', '!skip'],
} as const satisfies Record<string, readonly `!${string}`[]>

export type CommandGroup = keyof typeof CHAT_COMMANDS
export type CommandOf<Group extends CommandGroup> = (typeof CHAT_COMMANDS)[Group][number]

/** Only a whole line counts: "!left is a trap" is ordinary chat. */
export function readCommand<Group extends CommandGroup>(
  group: Group,
  text: string,
): CommandOf<Group> | undefined {
  const line = commandText(text)
  const commands: readonly CommandOf<Group>[] = CHAT_COMMANDS[group]
  return commands.find(command => command === line)
}
