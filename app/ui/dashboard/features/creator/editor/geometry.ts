import type { CreatorLayer } from '#contracts/features/creator.ts'
import { clamp } from '#contracts/readers.ts'

/** Everything here is in percent of the stage. */

export const HANDLES = ['nw', 'n', 'ne', 'e', 'se', 's', 'sw', 'w'] as const
export type Grip = (typeof HANDLES)[number] | 'body'

type Box = Pick<CreatorLayer, 'x' | 'y' | 'w' | 'h'>

const MIN_SIZE = 3

/** Some of it stays within reach. A sound has no place, and gets none. */
export function moved({ x, y }: Box, dx: number, dy: number): Box {
  return {
    ...(typeof x === 'number' && { x: clamp(x + dx, -5, 99) }),
    ...(typeof y === 'number' && { y: clamp(y + dy, -5, 99) }),
  }
}

export function dragged({ x = 0, y = 0, w = 0, h = 0 }: Box, grip: Grip, dx: number, dy: number): Box {
  if (grip === 'body') return moved({ x, y }, dx, dy)
  return {
    ...(grip.includes('e') && { w: Math.max(MIN_SIZE, w + dx) }),
    ...(grip.includes('s') && { h: Math.max(MIN_SIZE, h + dy) }),
    ...(grip.includes('w') && { w: Math.max(MIN_SIZE, w - dx), x: x + dx }),
    ...(grip.includes('n') && { h: Math.max(MIN_SIZE, h - dy), y: y + dy }),
  }
}
