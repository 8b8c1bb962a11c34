import type { DiagnosticCode } from '#contracts/diagnostic-codes.ts'

export const MAX_RECONNECT_ATTEMPTS = 6
const RECONNECT_BASE_MS = 2000
const RECONNECT_CAP_MS = 20_000
const AWAITING_LIVE_POLL_MS = 3000

export interface Retry {
  /** None for a reconnect that no fault has caused. */
  reason: DiagnosticCode | null
  /** Nothing is wrong: there is no stream yet. */
  awaitingLive?: boolean
  /** The signing service's own wish. */
  retryAfterMs?: number | null
  immediate?: boolean
  /** Counts in place of all that failed in a row, on whatever transport. */
  failures?: number
}

/** How the relay came to be used. All but "resume" follow a direct attempt that found the room live. */
export type RelayEntry = 'resume' | 'preferred' | 'refused'

/** What a policy decides and the controller does. Policies count and log, but touch no connection and no timer. */
export type NextStep =
  | ({ step: 'retry' } & Retry)
  | { step: 'watch' }
  | { step: 'end-stream' }
  /** Until somebody calls `connect`. */
  | { step: 'stop'; reason: DiagnosticCode | null }
  /** `isLive` is false when nobody could tell, so that the page has to find out. */
  | { step: 'page'; roomId: string | null; isLive: boolean }
  | { step: 'direct'; signApiKey: string }
  | { step: 'relay'; entry: RelayEntry }

export function retry(reason: Retry['reason'], how: Omit<Retry, 'reason'> = {}): NextStep {
  return { step: 'retry', reason, ...how }
}

/** Attempts count from 1. */
export function reconnectDelay(attempts: number, how: Retry): number {
  const { awaitingLive, retryAfterMs, immediate, failures: attempt = attempts } = how
  if (immediate) return 0
  const backoff = Math.min(RECONNECT_BASE_MS * 2 ** (attempt - 1), RECONNECT_CAP_MS)
  return Math.max(awaitingLive ? AWAITING_LIVE_POLL_MS : backoff, retryAfterMs ?? 0)
}

/** For the log. */
export function describeRetry(attempt: number, delayMs: number, { reason, awaitingLive }: Retry): string {
  const seconds = Math.round(delayMs / 1000)
  const why = reason ?? 'reconnect'
  if (awaitingLive) return `${why}: watching for stream in ${seconds}s`
  if (attempt > MAX_RECONNECT_ATTEMPTS) return `${why}: watching every ${seconds}s`
  return `${why}: attempt ${attempt}/${MAX_RECONNECT_ATTEMPTS} in ${seconds}s`
}
