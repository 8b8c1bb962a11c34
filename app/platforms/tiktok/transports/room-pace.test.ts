import { expect, test } from 'vitest'
import { createManualClock } from '#test/manual-clock.ts'
import { createRoomPace } from './room-pace.ts'

const times = (count: number, pauseMs: number) => Array<number>(count).fill(pauseMs)

test.each([
  ['has just been joined', [], false],
  ['talks from its start', times(20, 1000), true],
  ['has had one visitor', [20_000, ...times(60, 1000)], false],
  ['has become lively', [40_000, 20_000, ...times(120, 1000)], true],
  ['was cut off for once', [...times(240, 1000), 40_000], true],
  ['has become quiet', [...times(10_000, 1000), 20_000, 20_000], false],
])('a room that %s', (_what, pauses, isLively) => {
  const { clock, advance } = createManualClock()
  const pace = createRoomPace(clock)
  pace.joined('1')
  for (const pauseMs of pauses) {
    advance(pauseMs)
    pace.heard()
  }
  expect(pace.isLively()).toBe(isLively)
})
