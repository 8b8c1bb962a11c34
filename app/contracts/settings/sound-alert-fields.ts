import { isUnset, type JsonRecord, readInteger, textOf } from '../readers.ts'
import { validationError } from './validation-error.ts'

/**
 * Single fields of a sound alert. What the streamer typed is refused by the name it has on the screen rather than
 * repaired, because an alert that silently means something else is only noticed on stream.
 */

/** Null: the field was left empty. */
export function soundAlertInteger(
  value: unknown,
  label: string,
  { min = 0, max = Number.MAX_SAFE_INTEGER } = {},
): number | null {
  if (isUnset(typeof value === 'string' ? value.trim() : value)) return null
  if (typeof value !== 'number' && typeof value !== 'string') {
    throw validationError(`${label} must be a whole number.`)
  }
  const number = readInteger(value)
  if (number === undefined || number < min || number > max) {
    throw validationError(`${label} must be a whole number from ${min} to ${max}.`)
  }
  return number
}

/** A maximum of 0 is how some forms say "no upper bound". */
export function soundAlertRange(
  source: JsonRecord,
  minKey: string,
  maxKey: string,
  label: string,
): { minimum: number | null; maximum: number | null } {
  const minimum = soundAlertInteger(source[minKey], `${label} minimum`)
  const maximum = soundAlertInteger(source[maxKey], `${label} maximum`) || null
  if (maximum !== null && maximum < (minimum ?? 0)) {
    throw validationError(`${label} maximum must be at least the minimum.`)
  }
  return { minimum, maximum }
}

export function soundAlertOption<const T extends string>(
  value: unknown,
  allowed: readonly T[],
  fallback: NoInfer<T>,
  label: string,
): T {
  if (isUnset(value)) return fallback
  const option = allowed.find(known => known === value)
  if (!option) throw validationError(`${label} is not supported.`)
  return option
}

/** An address that a page may load a picture from; null for anything else. */
export function soundAlertHttpUrl(value: unknown): string | null {
  const text = textOf(value).trim()
  const url = text.length <= 500 ? URL.parse(text) : null
  return url && ['http:', 'https:'].includes(url.protocol) ? url.href : null
}
