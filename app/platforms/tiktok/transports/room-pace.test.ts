import { expect, test } from 'vitest'
import { createManualClock } from '#test/manual-clock.ts'
import { createRoomPace } from './room-pace.ts'

const times = (count: number, pauseMs: number) => Array<number>(count).fill(pauseMs)

test.each([
  ['talks all the time', times(60, 1000), 0, 45],
  ['only tells its viewer count', times(60, 10_000), 60, 65],
  ['was cut off for once', [...times(600, 1000), 40_000], 0, 45],
  ['was heard again after a night', [...times(600, 1000), 30_000_000, ...times(300, 1000)], 0, 60],
  ['pauses for twenty seconds', times(10, 20_000), 115, 125],
  ['has become quiet', [...times(3600, 1000), ...times(5, 60_000)], 120, 240],
  ['has become lively', [...times(30, 40_000), ...times(1200, 1000)], 0, 45],
])('a room that %s', (_what, pauses, leastSeconds, mostSeconds) => {
  const { clock, advance } = createManualClock()
  const pace = createRoomPace(clock)
  pace.joined('1')
  for (const pauseMs of pauses) {
    advance(pauseMs)
    pace.heard()
  }
  expect(pace.patienceMs()).toBeGreaterThanOrEqual(leastSeconds * 1000)
  expect(pace.patienceMs()).toBeLessThanOrEqual(mostSeconds * 1000)
})
