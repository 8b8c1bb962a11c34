/** How an engine tells and awaits the time, so that a test can drive hours in a millisecond. */
export interface Clock {
  /** The date and time, for whatever is shown, stored or compared with another machine's. It may be set back. */
  wallNow(): number
  /** Only for what lies between two readings: cooldowns, deadlines, durations. */
  monotonicNow(): number
  setTimeout: typeof setTimeout
  clearTimeout: typeof clearTimeout
}

/** The computer's own time for whatever isn't given. */
export function completeClock({
  wallNow = Date.now,
  monotonicNow = () => performance.now(),
  setTimeout = globalThis.setTimeout,
  clearTimeout = globalThis.clearTimeout,
}: Partial<Clock> = {}): Clock {
  return { wallNow, monotonicNow, setTimeout, clearTimeout }
}
