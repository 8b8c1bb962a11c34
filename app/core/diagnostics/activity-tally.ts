/*
 * Spreads elapsed time and event counts over one segment per UTC day, kept in memory. `record`
 * first calls `advance`, which books the time since the last reading under the state that held
 * until then, and only afterwards moves to the new state. Swapping the two would charge the past
 * to the wrong duration.
 */
import { type DiagnosticCode, isDiagnosticCode } from '#contracts/diagnostic-codes.ts'
import { dayOf, type SegmentContent } from './activity-segment.ts'
import { accountFor, type ConnectionState, STATE_AFTER } from './connection-metrics.ts'
import { DAY_MS } from './guards.ts'
import type { HistoryEvent } from './history-record.ts'

interface Options {
  wallNow(): number
  monotonicNow(): number
  emptySegment(day: string): SegmentContent
  onClockGap(): void
}

const COUNTER_OF: Partial<Record<HistoryEvent, 'attempts' | 'socketOpens' | 'firstEvents' | 'streamEnds'>> = {
  attempt: 'attempts',
  socket_open: 'socketOpens',
  first_event: 'firstEvents',
  stream_end: 'streamEnds',
}

/** Sums up this run's events and time by UTC day. */
export function createTally({ wallNow, monotonicNow, emptySegment, onClockGap }: Options) {
  const days = new Map<string, SegmentContent>()
  // No time is booked while idle, that is, until an event listed in `STATE_AFTER` arrives.
  let state: ConnectionState | 'idle' = 'idle'
  /** Held back, since the retry that usually follows is counted in its place. */
  let pendingFailure: DiagnosticCode | undefined
  let last = { wall: wallNow(), monotonic: monotonicNow() }

  function segmentAt(time: number): SegmentContent {
    const day = dayOf(time)
    const segment = days.get(day) ?? emptySegment(day)
    days.set(day, segment)
    return segment
  }

  // The monotonic clock gives the length of the span, the wall clock only the day it belongs to.
  function advance(): void {
    const before = last
    last = { wall: wallNow(), monotonic: monotonicNow() }
    const ms = last.monotonic - before.monotonic
    const { to, isGap } = accountFor(ms, state)
    if (isGap) onClockGap()
    if (!to) return
    if (isGap) {
      // A long gap goes undivided to the day on which it ended.
      segmentAt(last.wall)[to] += ms
      return
    }
    // Epoch time modulo a day is the time since UTC midnight. For 12 seconds starting at 23:59:55,
    // 5 go to the old day and 7 to the new one.
    const untilMidnight = DAY_MS - (before.wall % DAY_MS)
    segmentAt(before.wall)[to] += Math.min(ms, untilMidnight)
    if (ms > untilMidnight) segmentAt(before.wall + untilMidnight)[to] += ms - untilMidnight
  }

  function record(event: HistoryEvent, givenCode: unknown): void {
    advance()
    const segment = segmentAt(last.wall)
    const code = isDiagnosticCode(givenCode) ? givenCode : 'unknown'
    if (event === 'failure' || event === 'retry') pendingFailure = code
    // A failure followed by a retry counts once, under the retry's code, which has just replaced
    // the held one. A failure followed directly by an attempt or an open socket counts under its
    // own code.
    if (pendingFailure && ['retry', 'attempt', 'socket_open'].includes(event)) {
      segment.failuresByCode[pendingFailure] = (segment.failuresByCode[pendingFailure] ?? 0) + 1
      pendingFailure = undefined
    }
    const counter = COUNTER_OF[event]
    if (counter) segment[counter]++
    state = STATE_AFTER[event] ?? state
  }

  return {
    advance,
    record,
    // The array is new, but its segments are the live objects that later calls go on changing.
    segments: () => [...days.values()],

    forgetBefore(firstDay: string): void {
      // Day texts compare in date order, and a Map allows deletion during iteration.
      for (const day of days.keys()) if (day < firstDay) days.delete(day)
    },

    clear(): void {
      days.clear()
      pendingFailure = undefined
      // Going idle also keeps the time since the last reading out of the next segment.
      state = 'idle'
    },
  }
}
