import { CHAT_COMMANDS } from '../chat-commands.ts'
import { commandText, withPlainPrefix } from '../command-text.ts'
import { clamp, isRecord, readNumber, textOf } from '../readers.ts'
import * as chatMessage from './custom-command-message.ts'
import { type DropOptions, readOrDrop, refuse, validationError } from './validation-error.ts'

const CUSTOM_COMMAND_PREFIXES = ['.', '/', '!', '-'] as const
/** Refused in stored lists too, so none is added: a streamer may have a trigger that begins with it. */
const CUSTOM_COMMAND_RESERVED_ROOTS = ['chat', 'boss', 'join', 'top'] as const
const RESERVED = 'Custom command trigger uses a reserved command root.'
export const CUSTOM_COMMAND_ALLOWED_ROLES = [
  'all_users',
  'followers',
  'mods',
  'subscribers',
  'team_member',
] as const
export type CustomCommandRole = (typeof CUSTOM_COMMAND_ALLOWED_ROLES)[number]

export const CUSTOM_COMMAND_DEFAULT_COOLDOWN_SECONDS = 15
export const CUSTOM_COMMAND_MAX_COOLDOWN_SECONDS = 600

const LABEL_MAX_LENGTH = 80
/** Older releases let longer messages in. They stay until the streamer changes their text. */
const LEGACY_MESSAGE_MAX_LENGTH = 500

export interface CustomCommand {
  id: string
  name: string
  /** Prefix included. Unique without regard to case. */
  trigger: string
  message: string
  allowedRoles: CustomCommandRole[]
  /** For each viewer. */
  cooldownSeconds: number
  enabled: boolean
}

export const customCommandsDefaults: CustomCommand[] = []

/** The first word behind the prefix. */
function customCommandRoot(trigger: unknown): string {
  const [root = ''] = textOf(trigger).trim().slice(1).trim().split(/\s/)
  return root.toLowerCase()
}

function isReservedCustomCommandTrigger(trigger: unknown): boolean {
  return (CUSTOM_COMMAND_RESERVED_ROOTS as readonly string[]).includes(customCommandRoot(trigger))
}

function validateCustomCommandTrigger(value: unknown): string {
  const trigger = withPlainPrefix(textOf(value)).trim()
  if (trigger === '') throw validationError('Custom command trigger is required.')
  if (!(CUSTOM_COMMAND_PREFIXES as readonly string[]).includes(trigger.charAt(0))) {
    throw validationError('Custom command trigger must start with ., /, !, or -.')
  }
  if (!/^\S/.test(trigger.slice(1))) {
    throw validationError('Custom command trigger must include a command body.')
  }
  if (isReservedCustomCommandTrigger(trigger)) throw validationError(RESERVED)
  return trigger
}

function normalizeCustomCommandRole(value: unknown): CustomCommandRole {
  const role = textOf(value).trim()
  const known = CUSTOM_COMMAND_ALLOWED_ROLES.find(name => name === role)
  if (!known) throw validationError(`Invalid custom command role: ${role || '(blank)'}`)
  return known
}

export function normalizeCustomCommandCooldown(value: unknown): number {
  const seconds = readNumber(value) ?? CUSTOM_COMMAND_DEFAULT_COOLDOWN_SECONDS
  return clamp(Math.floor(seconds), 0, CUSTOM_COMMAND_MAX_COOLDOWN_SECONDS)
}

function normalizeCustomCommand(value: unknown, index: number, allowLegacyMessages = false): CustomCommand {
  if (!isRecord(value)) throw validationError(`Custom command ${index + 1} must be an object.`)
  const trigger = validateCustomCommandTrigger(value.trigger)
  const label = (given: unknown) => (textOf(given).trim() || trigger).slice(0, LABEL_MAX_LENGTH)

  const message = chatMessage.normalize(value.message)
  if (message === '') throw validationError(`Custom command ${trigger} must include a message.`)
  const fits = allowLegacyMessages ? message.length <= LEGACY_MESSAGE_MAX_LENGTH : chatMessage.valid(message)
  if (!fits) {
    throw validationError('Custom command messages must be valid text of 125 characters or fewer.')
  }

  const roles: unknown[] = Array.isArray(value.allowedRoles) ? value.allowedRoles : ['all_users']
  const allowedRoles = roles.map(normalizeCustomCommandRole)
  if (allowedRoles.length === 0) {
    throw validationError(`Custom command ${trigger} must allow at least one role.`)
  }

  return {
    id: label(value.id),
    name: label(value.name),
    trigger,
    message,
    allowedRoles,
    cooldownSeconds: normalizeCustomCommandCooldown(value.cooldownSeconds),
    enabled: value.enabled !== false,
  }
}

export interface CustomCommandsOptions extends DropOptions {
  allowLegacyMessages?: boolean
}

export function normalizeCustomCommands(
  list: unknown,
  { allowLegacyMessages = false, onDropped }: CustomCommandsOptions = {},
): CustomCommand[] {
  if (!Array.isArray(list)) {
    refuse('customCommands must be an array.', onDropped)
    return []
  }
  const taken = new Set<string>()
  const read = (value: unknown, index: number) => {
    const command = normalizeCustomCommand(value, index, allowLegacyMessages)
    const key = command.trigger.toLowerCase()
    if (taken.has(key)) throw validationError(`Duplicate custom command trigger: ${command.trigger}`)
    taken.add(key)
    return command
  }
  return list.flatMap((value, index) => readOrDrop(() => read(value, index), onDropped) ?? [])
}

/** A streamer's own "!play" answers beside Spotify's. Any other group takes its lines for itself. */
const { 'Spotify Requests': _shared, ...takenGroups } = CHAT_COMMANDS
const TAKEN: readonly string[] = Object.values(takenGroups).flat()

/** Refuses a list for what it changes; what an older rule let in passes as long as its text stays. */
export function checkCustomCommandsPatch(list: unknown, stored: unknown): void {
  const before = normalizeCustomCommands(stored ?? [], { allowLegacyMessages: true })
  const after = normalizeCustomCommands(list, { allowLegacyMessages: true })
  for (const [index, command] of after.entries()) {
    const untouched = before.some(({ id, message }) => id === command.id && message === command.message)
    if (!untouched) normalizeCustomCommand(command, index)
    // It would never be answered.
    const isKnown = before.some(({ trigger }) => trigger === command.trigger)
    if (!isKnown && TAKEN.includes(commandText(command.trigger))) throw validationError(RESERVED)
  }
}
