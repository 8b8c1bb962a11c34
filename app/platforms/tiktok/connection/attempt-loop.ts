import type { Clock } from '#core/clock.ts'
import { tolerate } from '#core/tolerate.ts'

/** When attempts run: never two at once, with one timer at most. */
export function createAttemptLoop(deps: Clock & { attempt(): Promise<void>; replay(): void }) {
  const { attempt, replay, setTimeout, clearTimeout } = deps
  let timer: NodeJS.Timeout | undefined
  let isRunning = false
  let isReplayWanted = false

  function cancel(): void {
    clearTimeout(timer)
    timer = undefined
  }

  /** Any number of calls during one attempt give one `replay` after it. */
  async function run(): Promise<void> {
    cancel()
    if (isRunning) {
      isReplayWanted = true
      return
    }
    isRunning = true
    try {
      await attempt()
    } finally {
      isRunning = false
    }
    if (!isReplayWanted) return
    isReplayWanted = false
    replay()
  }

  const runNow = () => tolerate('an attempt to connect', run)

  return {
    runNow,
    cancel,

    runIn(delayMs: number): void {
      cancel()
      timer = setTimeout(runNow, delayMs).unref()
    },
  }
}
