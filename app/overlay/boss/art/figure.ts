import type { Shape } from './shapes.ts'

export interface Figure {
  shape: Shape
  /** How far the body sinks until it rests on the ground. */
  seat: number
  /** The nimble keel over, the heavy sit down, stone and bone come apart, and a ghost leaves its cloak behind. */
  death: 'topple' | 'slump' | 'crumble' | 'deflate'
}
