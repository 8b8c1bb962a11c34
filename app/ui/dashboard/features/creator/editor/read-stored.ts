import { isRecord, readNumber } from '#contracts/readers.ts'

const NUMBERS = new Set([
  'x',
  'y',
  'w',
  'h',
  'size',
  'volume',
  'likeThreshold',
  'cooldownSeconds',
  'queueLimit',
  'topGifterCount',
])
/** Of these, the field's text is stored too. */
const COINS = new Set(['coinThreshold', 'maxCoinThreshold'])

/** The store keeps designs as they came, so a text can be a number there, and a number a text. */
export function readStored<Value>(value: Value, member = ''): Value {
  let read: unknown = value
  if (Array.isArray(value)) read = value.map(entry => readStored(entry))
  else if (isRecord(value))
    read = Object.fromEntries(Object.entries(value).map(([name, entry]) => [name, readStored(entry, name)]))
  else if (typeof value === 'string' && NUMBERS.has(member)) read = readNumber(value)
  else if (typeof value === 'number' && !NUMBERS.has(member) && !COINS.has(member)) read = String(value)
  return read as Value
}
