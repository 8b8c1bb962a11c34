import { BLOCKED_KEYS } from '#contracts/blocked-keys.ts'
import { isRecord, type JsonRecord } from '#contracts/readers.ts'

function entries(record: JsonRecord): [string, unknown][] {
  return Object.entries(record).filter(([key, value]) => value !== undefined && !BLOCKED_KEYS.includes(key))
}

function copy(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(copy)
  return isRecord(value) ? deepMerge({}, value) : value
}

/**
 * A new object with `override` laid over `base`. Objects merge key by key; everything else, lists and null
 * included, replaces what was there.
 */
export function deepMerge(base: JsonRecord, override: JsonRecord): JsonRecord {
  const merged: JsonRecord = {}
  for (const [key, value] of entries(base)) merged[key] = copy(value)
  for (const [key, value] of entries(override)) {
    const current = merged[key]
    merged[key] = isRecord(current) && isRecord(value) ? deepMerge(current, value) : copy(value)
  }
  return merged
}
