import {
  ANIMATION_BASES,
  type CreatorLayer,
  MAX_DURATION_SECONDS,
  MIN_DURATION_SECONDS,
} from '#contracts/features/creator.ts'
import { clamp } from '#contracts/readers.ts'

const IN_MS = 700
const OUT_MS = 600
const EARLIEST_OUT_MS = 800
const DEFAULT_SECONDS = 5

const ANIMATION_IDS = new Set(ANIMATION_BASES.flatMap(base => [`${base}-in`, `${base}-out`]))

/** Milliseconds from the moment that an alert appears. */
export interface AlertTimes {
  hold: number
  out: number
  end: number
}

/** A short alert ends before its exit has. */
export function alertTimes(durationSeconds: number | undefined): AlertTimes {
  const end = clamp(durationSeconds || DEFAULT_SECONDS, MIN_DURATION_SECONDS, MAX_DURATION_SECONDS) * 1000
  return { hold: IN_MS, out: Math.max(EARLIEST_OUT_MS, end - OUT_MS), end }
}

/** The classes that make a `cv-layer` play its entrance or its exit. */
export function animationClasses(layer: CreatorLayer, direction: 'in' | 'out'): string {
  const id = (direction === 'in' ? layer.animIn : layer.animOut) ?? ''
  return `is-anim anim-${ANIMATION_IDS.has(id) ? id : `fade-${direction}`}`
}
