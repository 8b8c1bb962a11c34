/*
 * Divides monotonic time among connected, not connected and unknown, and counts attempts and
 * events beside it. Each `tick` books the span since the previous reading under the current state,
 * so the state may change only after a tick, as `transition` does. `accountFor` holds the rule for
 * a single span and keeps no state of its own.
 */
import { field } from './error-fields.ts'
import { number } from './guards.ts'

export type ConnectionState = 'connecting' | 'socket_open' | 'retry_wait' | 'unobserved'
export type Duration = 'connectedMs' | 'notConnectedMs' | 'unknownMs'

/** Other events leave the state alone. */
export const STATE_AFTER: Partial<Record<string, ConnectionState>> = {
  attempt: 'connecting',
  socket_open: 'socket_open',
  retry: 'retry_wait',
  stream_end: 'unobserved',
}

const DURATION_OF: Record<ConnectionState, Duration> = {
  connecting: 'notConnectedMs',
  socket_open: 'connectedMs',
  retry_wait: 'notConnectedMs',
  unobserved: 'unknownMs',
}

/** Three checkpoints were missed: the machine slept or the process stalled. */
const CLOCK_GAP_MS = 15_000

/** Where the time between two readings of the monotonic clock belongs, if anywhere. */
export function accountFor(ms: number, state: ConnectionState | 'idle'): { to?: Duration; isGap: boolean } {
  // A clock that ran backwards counts as a gap, even when idle, but its span is booked nowhere.
  if (!Number.isFinite(ms) || ms < 0) return { isGap: true }
  if (state === 'idle') return { isGap: false }
  // Exactly 15,000 ms still belongs to the state; 15,001 ms is a gap and becomes unknown time.
  return ms > CLOCK_GAP_MS ? { to: 'unknownMs', isGap: true } : { to: DURATION_OF[state], isGap: false }
}

const METRICS = [
  'connectedMs',
  'notConnectedMs',
  'unknownMs',
  'clockGaps',
  'attempts',
  'events',
  'lastEventAgeMs',
] as const

export type MetricsSummary = Record<(typeof METRICS)[number], number | null>

export function normalizeMetrics(value: unknown): MetricsSummary {
  // Walks the fixed list of names, so other keys of the input are left out.
  return Object.fromEntries(METRICS.map(name => [name, number(field(value, name))])) as MetricsSummary
}

export function createMetrics(monotonicNow: () => number) {
  const totals = { connectedMs: 0, notConnectedMs: 0, unknownMs: 0, clockGaps: 0, attempts: 0, events: 0 }
  let state: ConnectionState | 'idle' = 'idle'
  let lastReading = monotonicNow()
  let lastEventAt: number | null = null

  function tick(): void {
    const reading = monotonicNow()
    const ms = reading - lastReading
    // Moved on before the span is judged, so no stretch is booked twice, even after a gap.
    lastReading = reading
    const { to, isGap } = accountFor(ms, state)
    if (to) totals[to] += ms
    if (isGap) totals.clockGaps++
  }

  return {
    tick,

    transition(next: ConnectionState): void {
      tick()
      state = next
    },

    attempt(): void {
      totals.attempts++
    },

    event(): void {
      totals.events++
      lastEventAt = monotonicNow()
    },

    snapshot(): MetricsSummary {
      tick()
      // `tick` has just refreshed `lastReading`, so the age is current without another clock
      // reading. It stays null until the first event.
      const lastEventAgeMs = lastEventAt === null ? null : Math.max(0, lastReading - lastEventAt)
      return normalizeMetrics({ ...totals, lastEventAgeMs })
    },
  }
}
