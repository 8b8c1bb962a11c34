import { type Clock, completeClock } from '#core/clock.ts'
import { tolerate } from '#core/tolerate.ts'
import type { KeyPress } from '#desktop/index.ts'

/**
 * The system repeats a held key. Where it doesn't say which events are repeats, only timing tells holding from
 * pressing: the key's own time if we have it, since a busy event loop makes gaps and bursts that no finger made.
 */

/** Calls closer together than this are a held key's repeats. */
export const REPEAT_STREAM_MS = 80
/** Keyboards begin to repeat after a delay between these two. */
export const INITIAL_DELAY_MIN_MS = 200
export const INITIAL_DELAY_MAX_MS = 1100
export const REPEAT_GUARD_MS = 450
export const HOLD_WINDOW_MS = 1100
export const HOLD_CONFIRM_MS = 450
export const TOGGLE_GUARD_MS = 450

/** One hotkey's way from key events to its action. It remembers its timing, so make it once. */
export interface PressRule {
  trigger(press?: KeyPress): void
  /** Drops an action that still waits. */
  cancel?(): void
}

const run = (action: () => unknown) => tolerate('a hotkey', action)

/**
 * Every tap acts at once, unless it comes sooner than `guardMs` after the last that did. So does an unmarked first
 * repeat, which is taken back when the next gives it away.
 */
export function reactivePress(
  act: () => unknown,
  takeBack: () => unknown,
  { monotonicNow }: Pick<Clock, 'monotonicNow'> = completeClock(),
  guardMs = 0,
): PressRule {
  let lastEvent = -Infinity
  let lastAction = -Infinity
  let mayBeFirstRepeat = false
  return {
    trigger({ time, isRepeat } = { time: monotonicNow() }) {
      if (isRepeat) return
      const gap = time - lastEvent
      lastEvent = time
      const isRepeating = gap < REPEAT_STREAM_MS
      if (isRepeating && mayBeFirstRepeat) run(takeBack)
      mayBeFirstRepeat = false
      if (isRepeating || time - lastAction < guardMs) return
      lastAction = time
      mayBeFirstRepeat = isRepeat === undefined && gap >= INITIAL_DELAY_MIN_MS && gap <= INITIAL_DELAY_MAX_MS
      run(act)
    },
  }
}

/** For what can't be taken back: a press that might be a first repeat acts only when no other follows it. */
export function confirmedPress(act: () => unknown, clock: Clock = completeClock()): PressRule {
  const { monotonicNow, setTimeout, clearTimeout } = clock
  let lastEvent = -Infinity
  let lastAction = -Infinity
  let pending: ReturnType<typeof setTimeout> | undefined

  function fire(time: number): void {
    pending = undefined
    lastAction = time
    run(act)
  }

  function cancel(): void {
    if (pending) clearTimeout(pending)
    pending = undefined
  }

  return {
    cancel,
    trigger({ time, isRepeat } = { time: monotonicNow() }) {
      const gap = time - lastEvent
      lastEvent = time
      if (pending) return cancel()
      if (isRepeat || gap < REPEAT_GUARD_MS) return
      if (time - lastAction < HOLD_WINDOW_MS)
        pending = setTimeout(() => fire(time + HOLD_CONFIRM_MS), HOLD_CONFIRM_MS)
      else fire(time)
    },
  }
}

/** For what undoes itself when it is done again. */
export const togglePress = (act: () => unknown, clock?: Pick<Clock, 'monotonicNow'>): PressRule =>
  reactivePress(act, act, clock, TOGGLE_GUARD_MS)
