import { expect, test } from 'vitest'
import type { FollowRankReveal } from '#contracts/features/ranks.ts'
import { readFollowReveal } from '#contracts/settings/follow-reveal.ts'
import { createFollowReveal } from './follow-reveal.ts'

function setUp(stored: object) {
  const world = { time: 0, chance: 0, ranks: [] as string[] }
  const engine = createFollowReveal({
    readSettings: () => ({ followReveal: readFollowReveal(stored) }),
    broadcast: (...[, reveal]) => world.ranks.push((reveal as FollowRankReveal).rank),
    monotonicNow: () => world.time,
    random: () => world.chance,
  })
  return { engine, world }
}

test('each rank is one lot rarer than the one below it', () => {
  const { engine, world } = setUp({ rankGame: 'dbd' })
  for (let lot = 0; lot < 15; lot++) {
    world.chance = (lot + 0.5) / 15
    engine.test()
  }
  expect(world.ranks.map(rank => rank[0]).join('')).toBe('AAAAABBBBSSSGGI')
})

test.each([
  [{}, 10],
  [{ cooldownMinutes: 9999, rankGame: 'chess' }, 120],
])('with %j a viewer waits %d minutes', (stored, minutes) => {
  const { engine, world } = setUp(stored)
  const reveals = [0, minutes * 60_000 - 1, minutes * 60_000].map(time => {
    world.time = time
    engine.triggerFollowReveal('7', 'anna')
    return world.ranks.length
  })
  expect(reveals).toEqual([1, 1, 2])
})

test('switched off, it reveals nothing', () => {
  const { engine, world } = setUp({ enabled: false })
  engine.triggerFollowReveal('7', 'anna')
  expect(engine.test()).toEqual({ status: 'ignored', reason: 'disabled', rank: 'Bronze', game: 'rl' })
  expect(world.ranks).toEqual([])
})
