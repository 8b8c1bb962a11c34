/*
 * Gathers the separate boss drawings into one table, so that a boss id is enough to find its
 * shape, seat and way of dying.
 */
import type { BossId } from '../sprites/manifest.ts'
import type { Figure } from './figure.ts'
import { goblin } from './figures/goblin.ts'
import { golem } from './figures/golem.ts'
import { golem2a } from './figures/golem2a.ts'
import { golem2b } from './figures/golem2b.ts'
import { golem2c } from './figures/golem2c.ts'
import { minotaur } from './figures/minotaur.ts'
import { ogre } from './figures/ogre.ts'
import { orc } from './figures/orc.ts'
import { satyr } from './figures/satyr.ts'
import { satyr2 } from './figures/satyr2.ts'
import { satyr3 } from './figures/satyr3.ts'
import { skeleton } from './figures/skeleton.ts'
import { wraith } from './figures/wraith.ts'

/**
 * The shorthand makes each import name double as the id, and the Record type rejects a missing or
 * misspelt boss.
 */
export const FIGURES: Record<BossId, Figure> = {
  golem,
  skeleton,
  wraith,
  minotaur,
  satyr,
  satyr2,
  satyr3,
  orc,
  goblin,
  ogre,
  golem2a,
  golem2b,
  golem2c,
}
