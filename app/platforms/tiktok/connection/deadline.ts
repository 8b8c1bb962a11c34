import type { Clock } from '#core/clock.ts'

/** `AbortSignal.timeout` on the clock that an engine is handed. */
export async function withDeadline<Result>(
  { setTimeout, clearTimeout }: Clock,
  limitMs: number,
  request: (signal: AbortSignal) => Promise<Result>,
): Promise<Result> {
  const limit = new AbortController()
  const timer = setTimeout(() => limit.abort(), limitMs).unref()
  try {
    return await request(limit.signal)
  } finally {
    clearTimeout(timer)
  }
}
