import { isUnset } from '../readers.ts'
import { validationError } from './validation-error.ts'

/** The keys that an interaction can press, in the order in which they are offered. */
export const STREAM_INTERACTION_ALLOWED_KEYS = [
  'space',
  'enter',
  'backspace',
  'delete',
  'arrowup',
  'arrowdown',
  'arrowleft',
  'arrowright',
  'a',
  'b',
  'c',
  'd',
  'e',
  'f',
  'g',
  'h',
  'i',
  'j',
  'k',
  'l',
  'm',
  'n',
  'o',
  'p',
  'q',
  'r',
  's',
  't',
  'u',
  'v',
  'w',
  'x',
  'y',
  'z',
  '0',
  '1',
  '2',
  '3',
  '4',
  '5',
  '6',
  '7',
  '8',
  '9',
  'f1',
  'f2',
  'f3',
  'f4',
  'f5',
  'f6',
  'f7',
  'f8',
  'f9',
  'f10',
  'f11',
  'f12',
] as const

export type InteractionKey = (typeof STREAM_INTERACTION_ALLOWED_KEYS)[number]

/** What people and other programs call them, without blanks. */
const STREAM_INTERACTION_KEY_ALIASES = new Map<string, InteractionKey>([
  ['spacebar', 'space'],
  ['return', 'enter'],
  ['del', 'delete'],
  ['up', 'arrowup'],
  ['down', 'arrowdown'],
  ['left', 'arrowleft'],
  ['right', 'arrowright'],
])

/** Takes `Space Bar`, `SPACE_BAR`, `{SPACE}` and the like. */
export function normalizeInteractionKey(value: unknown): InteractionKey {
  if (isUnset(value)) return 'space'
  const given = typeof value === 'object' ? JSON.stringify(value) : String(value)
  const name = given.replace(/[{}_\-\s]/g, '').toLowerCase()
  const key =
    STREAM_INTERACTION_KEY_ALIASES.get(name) ?? STREAM_INTERACTION_ALLOWED_KEYS.find(id => id === name)
  if (!key) throw validationError(`Unsupported simulated keystroke key: ${given}`)
  return key
}
