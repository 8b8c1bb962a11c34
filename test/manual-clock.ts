import type { Clock } from '#core/clock.ts'

interface Timer {
  dueAt: number
  run(): void
  unref(): Timer
}

/** A clock for engines that talk over real sockets, which `vi.useFakeTimers` would stop along with them. */
export function createManualClock() {
  const timers = new Set<Timer>()
  let time = Date.now()

  const clock = {
    wallNow: () => time,
    monotonicNow: () => time,
    uptimeNow: () => time,
    setTimeout(run: () => void, delayMs = 0): Timer {
      const timer = { dueAt: time + delayMs, run, unref: () => timer }
      timers.add(timer)
      return timer
    },
    clearTimeout: (timer: Timer) => void timers.delete(timer),
  }

  function advance(ms: number): void {
    const end = time + ms
    for (;;) {
      const [next] = [...timers].sort((a, b) => a.dueAt - b.dueAt)
      if (!next || next.dueAt > end) break
      timers.delete(next)
      time = next.dueAt
      next.run()
    }
    time = end
  }

  /** As after a sleep: whatever has come due runs once, late. */
  function jump(ms: number): void {
    time += ms
    for (const timer of [...timers]) {
      if (timer.dueAt <= time && timers.delete(timer)) timer.run()
    }
  }

  return { clock: clock as unknown as Clock, advance, jump }
}

/** Timers that run on real time, but for those of these lengths: their time passes only in `advance`. */
export function holdTimers(...heldMs: number[]) {
  const held = createManualClock()
  const timers = {
    setTimeout: (run: () => void, delayMs = 0) =>
      heldMs.includes(delayMs) ? held.clock.setTimeout(run, delayMs) : setTimeout(run, delayMs),
    clearTimeout(timer: NodeJS.Timeout): void {
      held.clock.clearTimeout(timer)
      clearTimeout(timer)
    },
  }
  return { timers: timers as Pick<Clock, 'setTimeout' | 'clearTimeout'>, advance: held.advance }
}
