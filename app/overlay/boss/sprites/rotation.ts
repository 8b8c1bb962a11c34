import { BOSS_MANIFEST, type BossSet } from './manifest.ts'

/** Nothing for `auto`, nor for a name that no set has. */
export const lockedCharacter = (character: string | undefined) =>
  BOSS_MANIFEST.find(set => set.id === character)

function shuffled(): BossSet[] {
  const sets = [...BOSS_MANIFEST]
  for (let last = sets.length - 1; last > 0; last--) {
    const other = Math.floor(Math.random() * (last + 1))
    ;[sets[last], sets[other]] = [sets[other]!, sets[last]!]
  }
  return sets
}

/** Every set once in thirteen spawns, and never the same twice in a row. A lock leaves the rotation where it is. */
export function createRotation() {
  let pool = [...BOSS_MANIFEST]

  return function selectNextCharacter(character: string | undefined): BossSet {
    const locked = lockedCharacter(character)
    if (locked) return locked
    const taken = pool.shift()!
    while (pool.length === 0 || pool[0] === taken) pool = shuffled()
    return taken
  }
}
