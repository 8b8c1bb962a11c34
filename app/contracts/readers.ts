/** How single values from outside are read. They come from requests, live events, older releases and people's editors. */

export type JsonRecord = Record<string, unknown>

export function isRecord(value: unknown): value is JsonRecord {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

/** The fields of a value, each still to be checked. Anything but an object has none. */
export function recordOf(value: unknown): JsonRecord {
  return isRecord(value) ? value : {}
}

/** The records of a list. Anything else in it is dropped. */
export function recordsOf(value: unknown): JsonRecord[] {
  return Array.isArray(value) ? value.filter(isRecord) : []
}

/** A field that a form left empty. */
export function isUnset(value: unknown): value is null | undefined | '' {
  return value === null || value === undefined || value === ''
}

/**
 * Numbers, true, false and null, and texts that hold a decimal number read as one. A missing value, an object
 * or any other text does not.
 */
export function readNumber(value: unknown): number | undefined {
  if (value === null || typeof value === 'boolean') return Number(value)
  if (typeof value === 'string') {
    const text = value.trim()
    if (text !== '' && !/^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i.test(text)) return undefined
    value = Number(text)
  }
  return typeof value === 'number' && Number.isFinite(value) ? value : undefined
}

/** A whole number that somebody typed. Unlike `readNumber` it takes no true, false or null for one. */
export function readInteger(value: unknown): number | undefined {
  const number = typeof value === 'number' || typeof value === 'string' ? readNumber(value) : undefined
  return Number.isSafeInteger(number) ? number : undefined
}

/** Kept within the range but not rounded. */
export function clamp(value: unknown, min: number, max: number, fallback = min): number {
  const number = readNumber(value)
  return number === undefined ? fallback : Math.min(max, Math.max(min, number))
}

/** To the nearest whole number. */
export function clampInteger(value: unknown, min: number, max: number, fallback: number): number {
  const number = readNumber(value)
  return number === undefined ? fallback : Math.min(max, Math.max(min, Math.round(number)))
}

/** What counts or steps: a whole one that isn't full doesn't count. */
export function clampFloor(value: unknown, min: number, max: number, fallback = min): number {
  return Math.floor(clamp(value, min, max, fallback))
}

/** Only a real true or false counts, so that the text "false" turns nothing on. */
export function flag(value: unknown, fallback: boolean): boolean {
  return typeof value === 'boolean' ? value : fallback
}

export function choice<const T>(value: unknown, allowed: readonly T[], fallback: T): T {
  return allowed.includes(value as T) ? (value as T) : fallback
}

/** The text of a value, where every empty value (null, false, 0) counts as no text. */
export function textOf(value: unknown): string {
  if (!value || typeof value === 'object') return ''
  return String(value)
}

export function hex(value: unknown, fallback: string): string {
  const text = textOf(value).trim()
  return /^#[0-9a-f]{6}$/i.test(text) ? text.toLowerCase() : fallback
}

export function nullableString(value: unknown, maxLength = 160): string | null {
  if (value === undefined || typeof value === 'object') return null
  return String(value).trim().slice(0, maxLength) || null
}

/** An id that is safe as a file name, a key and a part of an address. */
export function safeLocalId(value: unknown, fallback = ''): string {
  const id = (textOf(value) || fallback)
    .trim()
    .replace(/[^A-Za-z0-9_-]/g, '-')
    .replace(/-+/g, '-')
    .replace(/^-|-$/g, '')
    .slice(0, 80)
  return id || fallback
}
