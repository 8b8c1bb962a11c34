import { expect, test } from 'vitest'
import { createTestEngagement, viewer } from '#test/features/engagement.ts'
import { createManualClock } from '#test/manual-clock.ts'

test.each([
  { linesASecond: 10, fewest: 100, most: 100 },
  { linesASecond: 100, fewest: 100, most: 140 },
])('$linesASecond chat lines a second all go out, and the last snapshot has them', async room => {
  const { advance, clock } = createManualClock()
  const counts: number[] = []
  let lines = 0
  const { engagement } = createTestEngagement({
    ...clock,
    broadcast(...[event]) {
      if (event === 'multichat-message') lines++
      if (event === 'engagement-state') counts.push(lines)
    },
  })
  for (let line = 0; line < 10 * room.linesASecond; line++) {
    engagement.handle('chat', { ...viewer, comment: 'hello' })
    await advance(1000 / room.linesASecond)
  }
  await advance(250)

  expect(counts.at(-1)).toBe(10 * room.linesASecond)
  expect(counts.length).toBeGreaterThanOrEqual(room.fewest)
  expect(counts.length).toBeLessThanOrEqual(room.most)
})
