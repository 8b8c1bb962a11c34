import { setImmediate as nextTurn } from 'node:timers/promises'
import { createManualClock } from '#test/manual-clock.ts'
import { createAudience } from './audience.ts'
import { openShow } from './show.ts'

const HOUR_MS = 3_600_000
/** For what follows events at once, such as the boss's hits: after a whole step it could be too late. */
const MOMENT_MS = 500

/**
 * At the full rate eight hours are 32 million events. So one slice stands for each `stepMs`, and the clock jumps from
 * one to the next.
 */
export async function openLongShow(viewers: number) {
  const { clock, jump } = createManualClock()
  const audience = createAudience(viewers, clock.wallNow)
  // A jump must not pass for a sleep of the computer: after that the room would be joined anew.
  const show = await openShow({ ...clock, uptimeNow: () => 0 })
  for (const frames of audience.arrive()) await show.play(frames)
  show.goOnAir()

  return {
    ...show,
    async playHours(
      hours: number,
      stepMs: number,
      afterStep?: (stepMs: number) => Promise<unknown>,
    ): Promise<void> {
      for (let played = 0; played < hours * HOUR_MS; played += stepMs) {
        await show.play(audience.nextSlice())
        // The services answer first, or every request would run out of time.
        await nextTurn()
        jump(MOMENT_MS)
        await afterStep?.(stepMs)
        jump(stepMs - MOMENT_MS)
      }
    },
  }
}
