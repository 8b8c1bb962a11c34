export interface BossSet {
  id: BossId
  label: string
  /** How many frames each clip has. A set has a run, a walk or both. */
  clips: { idle: number; hurt: number; dying: number; run?: number; walk?: number }
}

export type ClipName = keyof BossSet['clips']
export type BossId = (typeof SETS)[number]['id']

const WALKER = { idle: 12, hurt: 12, dying: 15, walk: 18 }
const BRUTE = { idle: 18, hurt: 12, dying: 15, run: 12, walk: 24 }

const SETS = [
  { id: 'golem', label: 'Golem', clips: { idle: 18, hurt: 12, dying: 15, run: 12 } },
  { id: 'skeleton', label: 'Skeleton', clips: { idle: 18, hurt: 12, dying: 15, run: 12 } },
  { id: 'wraith', label: 'Wraith', clips: { idle: 12, hurt: 12, dying: 15, run: 12 } },
  { id: 'minotaur', label: 'Minotaur', clips: { idle: 12, hurt: 12, dying: 15, run: 18 } },
  { id: 'satyr', label: 'Satyr', clips: WALKER },
  { id: 'satyr2', label: 'Satyr', clips: WALKER },
  { id: 'satyr3', label: 'Satyr', clips: WALKER },
  { id: 'orc', label: 'Orc', clips: BRUTE },
  { id: 'goblin', label: 'Goblin', clips: BRUTE },
  { id: 'ogre', label: 'Ogre', clips: BRUTE },
  { id: 'golem2a', label: 'Golem', clips: WALKER },
  { id: 'golem2b', label: 'Golem', clips: WALKER },
  { id: 'golem2c', label: 'Golem', clips: WALKER },
] as const

/** In the order of the first thirteen spawns. */
export const BOSS_MANIFEST: readonly BossSet[] = SETS

export const SLASH_CRIT_COUNT = 12
export const SLASH_HIT_COUNTS = [10, 5, 10, 8, 8, 10, 10, 10, 8, 8]
