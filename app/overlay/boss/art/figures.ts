import type { BossId } from '../sprites/manifest.ts'
import type { Figure } from './figure.ts'
import { golem } from './figures/golem.ts'

export const FIGURES: Record<BossId, Figure> = {
  golem,
  skeleton: golem,
  wraith: golem,
  minotaur: golem,
  satyr: golem,
  satyr2: golem,
  satyr3: golem,
  orc: golem,
  goblin: golem,
  ogre: golem,
  golem2a: golem,
  golem2b: golem,
  golem2c: golem,
}
