/*
 * Rounds the numbers inside nested layout data and leaves the input untouched.
 */
import { isRecord } from '../settings/values.ts'

const LAYOUT_PRECISION_DIGITS = 1

/** A copy in which every number, at any depth, is rounded. */
export function normalizeLayoutPrecision<Value>(value: Value, digits = LAYOUT_PRECISION_DIGITS): Value {
  const round = (inner: unknown): unknown => {
    // Halves go up, towards positive infinity: with one digit 0.25 becomes 0.3, but -0.25 becomes
    // -0.2.
    if (typeof inner === 'number') return Math.round(inner * 10 ** digits) / 10 ** digits
    if (Array.isArray(inner)) return inner.map(round)
    if (!isRecord(inner)) return inner
    return Object.fromEntries(Object.entries(inner).map(([key, field]) => [key, round(field)]))
  }
  return round(value) as Value
}
