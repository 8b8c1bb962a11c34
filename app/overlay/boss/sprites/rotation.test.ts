import { expect, test } from 'vitest'
import { BOSS_MANIFEST } from './manifest.ts'
import { createRotation } from './rotation.ts'

const IDS = BOSS_MANIFEST.map(({ id }) => id)

test('the first round is in order, later ones are shuffled, and nobody comes twice in a row', () => {
  const next = createRotation()
  const [first, ...later] = Array.from({ length: 300 }, () => IDS.map(() => next('auto').id))
  expect(first).toEqual(IDS)
  for (const round of later) expect(round.toSorted()).toEqual(IDS.toSorted())
  expect(new Set(later.map(String)).size).toBeGreaterThan(290)
  expect([first, ...later].flat().filter((id, index, all) => id === all[index - 1])).toEqual([])
})

test('a lock leaves the rotation where it is, and an unknown name is no lock', () => {
  const next = createRotation()
  const picks = [undefined, 'satyr', 'satyr', 'dragon'].map(character => next(character).id)
  expect(picks).toEqual(['golem', 'satyr', 'satyr', 'skeleton'])
})
