/** Keys that would reach an object's prototype instead of its data. */
export const BLOCKED_KEYS = ['__proto__', 'constructor', 'prototype']
const MAX_DEPTH = 12

/**
 * Objects from outside that are stored as they came must not reach into prototypes once somebody copies them,
 * nor nest so deep that walking them exhausts the stack.
 */
export function hasBlockedKey(value: unknown, depth = 0): boolean {
  if (typeof value !== 'object' || value === null) return false
  if (depth > MAX_DEPTH) return true
  return Object.entries(value).some(
    ([key, member]) => BLOCKED_KEYS.includes(key) || hasBlockedKey(member, depth + 1),
  )
}
