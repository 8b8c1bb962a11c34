import type { Clock } from '../../clock.ts'

export const FETCH_TIMEOUT_MS = 5000

export class ProbeTimeoutError extends Error {
  constructor() {
    super('probe-timeout')
  }
}

/** The work goes on when its time is over: whoever began it has to end it. */
export function withTimeout<Result>(clock: Clock, work: Promise<Result>, limitMs: number): Promise<Result> {
  const { setTimeout, clearTimeout } = clock
  const limit = Promise.withResolvers<never>()
  const timer = setTimeout(() => limit.reject(new ProbeTimeoutError()), limitMs).unref()
  return Promise.race([work, limit.promise]).finally(() => clearTimeout(timer))
}

export interface Probe {
  ok: boolean
  timedOut: boolean
}

/** Whether the address answers with a status from 200 to `maxStatus`. A redirect counts by its own. */
export async function fetchProbe(
  clock: Clock,
  send: typeof fetch,
  url: string,
  maxStatus: number,
): Promise<Probe> {
  const request = new AbortController()
  try {
    const answer = send(url, {
      redirect: 'manual',
      headers: { Accept: 'application/json,text/plain;q=0.9,*/*;q=0.8' },
      signal: request.signal,
    })
    const { status } = await withTimeout(clock, answer, FETCH_TIMEOUT_MS)
    return { ok: status >= 200 && status <= maxStatus, timedOut: false }
  } catch (error) {
    return { ok: false, timedOut: error instanceof ProbeTimeoutError }
  } finally {
    // Also discards the body of an answer.
    request.abort()
  }
}
