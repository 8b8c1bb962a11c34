import { monitorEventLoopDelay } from 'node:perf_hooks'
import { setImmediate as nextTurn, setTimeout as pause } from 'node:timers/promises'
import type { Figure } from '../bench.ts'
import { createAudience, FRAME_MS, SLICE_FRAMES } from './shared/audience.ts'
import { PAGES } from './shared/pages.ts'
import { CHAT_EVENT, openShow } from './shared/show.ts'

const VIEWERS = 5000
/** Long enough that the figure doesn't hang on two or three stalls. */
const SHOW_MS = 60_000

const wallTime = () => performance.timeOrigin + performance.now()

/**
 * The room at its own pace. A frame counts from when it was due, so a stall delays all that come due meanwhile, and
 * until a page has its last event. These are times, not ratios: they need a machine with cores to spare.
 */
export default async function measure(): Promise<Figure[]> {
  const audience = createAudience(VIEWERS)
  const show = await openShow()
  for (const frames of audience.arrive()) await show.play(frames)
  const frames = Array.from({ length: SHOW_MS / FRAME_MS / SLICE_FRAMES }, audience.nextSlice).flat()
  // Kept here, they would make work for the garbage collector that a show doesn't have.
  const pages = await show.openCountingPages({ keepsPayloads: false })

  const stalls = monitorEventLoopDelay({ resolution: 1 })
  stalls.enable()
  const handled = show.handled(frames.length)
  const started = wallTime()
  const dueAt = (frame: number) => started + frame * FRAME_MS
  for (const [index, frame] of frames.entries()) {
    const early = dueAt(index) - wallTime()
    // Also when it is late: frames sent all at once would be a stall of our own making.
    await (early > 0 ? pause(early) : nextTurn())
    show.send(frame)
  }
  await handled
  stalls.disable()

  const { sent, arrivals } = await pages.received()
  const delays = arrivals
    .filter((_, index) => sent[index]?.[0] === CHAT_EVENT)
    .map((arrival, frame) => arrival - dueAt(frame))
    .sort((one, other) => one - other)
  await Promise.all([pages.close(), show.close()])
  return [
    {
      value: delays[Math.floor(frames.length * 0.99)]!,
      unit: `ms from the push socket to the last of ${PAGES} pages for 99 of 100 events, at 1,000 likes, 100 chats and 20 gifts a second`,
      atMost: 16,
    },
    { value: stalls.max / 1e6, unit: 'ms for the longest stall of the event loop meanwhile', atMost: 50 },
  ]
}
