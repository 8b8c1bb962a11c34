import { isRecord, readNumber, textOf } from '#contracts/readers.ts'

/**
 * How single fields of a raw live event are read. Platforms rename and drop fields, and viewers choose their own
 * names, so nothing that comes out of here is longer or larger than the rest of the engine expects.
 */

const MAX_LABEL_LENGTH = 120
const MAX_URL_LENGTH = 2048
/** No platform lets anybody write this much. An event with a longer name is broken as a whole. */
const MAX_RAW_LENGTH = 10_000
/** More than any room has ever counted, and more than one event can bring. What lies above is garbage. */
export const MAX_TOTAL = 1e10
const MAX_AMOUNT = 1e6

export function cleanText(value: unknown, maxLength = MAX_LABEL_LENGTH): string {
  const text = textOf(value)
  const clean = text.trim()
  // Copied, because a piece of a text keeps all of it in memory, and a name can arrive in megabytes.
  return text.length > maxLength ? Buffer.from(clean.slice(0, maxLength)).toString() : clean
}

/** Whether a field can hold a name or an id. It may also be empty or missing. */
export function canBeLabel(value: unknown): boolean {
  return typeof value === 'string' ? value.length <= MAX_RAW_LENGTH : !value || typeof value !== 'object'
}

/** A whole number, or undefined where there is none that a counter could take. */
export function wholeNumber(value: unknown, max = MAX_AMOUNT): number | undefined {
  const number = readNumber(value)
  return number !== undefined && Math.abs(number) <= max ? Math.floor(number) : undefined
}

/** The fallback when the event doesn't say. Null: what it says makes no sense, and it must not count. */
export function amountFrom(value: unknown, fallback: number | null, max = MAX_AMOUNT): number | null {
  if (value === undefined) return fallback
  const amount = readNumber(value)
  return amount === undefined || amount < 0 || amount > max ? null : Math.floor(amount)
}

function isUrl(value: unknown): value is string {
  return typeof value === 'string' && value !== '' && value.length <= MAX_URL_LENGTH
}

/** Platforms send a picture as an address, as a list from small to large, or as a record that holds either. */
export function imageFrom(value: unknown): string {
  const sources = isRecord(value) ? [value.urlList, value.urls, value.url] : [value]
  return sources.map(source => (Array.isArray(source) ? source.at(-1) : source)).find(isUrl) ?? ''
}
