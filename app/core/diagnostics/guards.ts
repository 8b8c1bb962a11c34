export const DAY_MS = 86_400_000

/** A whole number from 0 to `max`, else null. Fractions are floored: a monotonic clock has them. */
export function number(value: unknown, max = Number.MAX_SAFE_INTEGER): number | null {
  return typeof value === 'number' && value >= 0 && value <= max ? Math.floor(value) : null
}

export function versionText(value: unknown): string {
  return typeof value === 'string' && /^[A-Za-z0-9.+_-]{1,40}$/.test(value) ? value : 'unknown'
}

export function runIdOf(value: unknown): string | null {
  return typeof value === 'string' && /^[0-9a-f-]{36}$/.test(value) ? value : null
}

export function listOf(value: unknown): unknown[] {
  return Array.isArray(value) ? value : []
}
