/**
 * What figures are drawn with. A figure is a tree of shapes, written in its resting pose as SVG path data:
 * the origin lies between its feet, and up is negative. The light comes from the upper left.
 */

export const INK = '#24123a'
const OUTLINE = 4
const SHADOW = 'rgba(43, 14, 84, 0.3)'
const SHINE = 'rgba(255, 255, 255, 0.34)'

/** `weapon` turns in the hand, `sway` is whatever dangles, and `float` whatever hovers. */
export type JointName = 'body' | 'head' | 'arm' | 'leg' | 'weapon' | 'sway' | 'float'
export type Mood = 'calm' | 'blink' | 'hurt' | 'dead'

export interface Move {
  x?: number
  y?: number
  /** In degrees, clockwise on the right side and mirrored on the left. */
  turn?: number
  wide?: number
  tall?: number
}

export interface Pivot {
  x: number
  y: number
  /** 1 on the right of the picture, -1 on the left. */
  side: number
}

export interface Pose {
  mood: Mood
  /** How brightly eyes, runes and fire shine, from 0 to 1. */
  power: number
  joints: Partial<Record<JointName, (pivot: Pivot) => Move>>
}

export interface Pen {
  context: CanvasRenderingContext2D
  pose: Pose
  side: number
}

export type Shape = (pen: Pen) => void

/** Paths are parsed when they are first drawn: most pages never meet most figures. */
function once<Value>(make: () => Value): () => Value {
  let value: Value | undefined
  return () => (value ??= make())
}

export const oval = (x: number, y: number, wide: number, tall = wide) =>
  `M${x - wide} ${y}a${wide} ${tall} 0 1 0 ${2 * wide} 0a${wide} ${tall} 0 1 0 ${-2 * wide} 0z`

export function group(...shapes: Shape[]): Shape {
  return pen => {
    for (const shape of shapes) shape(pen)
  }
}

export function flat(data: string, color: string): Shape {
  const path = once(() => new Path2D(data))
  return ({ context }) => {
    context.fillStyle = color
    context.fill(path())
  }
}

export function line(data: string, width = 3, color = INK): Shape {
  const path = once(() => new Path2D(data))
  return ({ context }) => {
    context.strokeStyle = color
    context.lineWidth = width
    context.stroke(path())
  }
}

/** A small thing with a thin outline and no shading: a tooth, a rivet. */
export const chip = (data: string, color: string) => group(flat(data, color), line(data, 2.4))

/** A stroke with an outline: a bone, a shaft, a tail. */
export const rod = (data: string, width: number, color: string) =>
  group(line(data, width + 2 * OUTLINE - 1), line(data, width, color))

/** All but the path, shifted: within the unshifted path that leaves a crescent. */
function allBut(path: Path2D, x: number, y: number): Path2D {
  const rest = new Path2D('M-400-400H400V400H-400z')
  rest.addPath(path, { e: x, f: y })
  return rest
}

/** Draws shapes only where the path is. */
export function within(data: string, ...shapes: Shape[]): Shape {
  const path = once(() => new Path2D(data))
  const draw = group(...shapes)
  return pen => {
    pen.context.save()
    pen.context.clip(path())
    draw(pen)
    pen.context.restore()
  }
}

/** A shaded, outlined volume. Its `marks` are painted on it and end at its edge. */
export function solid(data: string, color: string, ...marks: Shape[]): Shape {
  const path = once(() => new Path2D(data))
  const shading: Shape = ({ context, side }) => {
    context.fillStyle = SHADOW
    context.fill(allBut(path(), -6 * side, -7), 'evenodd')
    context.fillStyle = SHINE
    context.fill(allBut(path(), 3 * side, 5), 'evenodd')
  }
  return group(flat(data, color), within(data, ...marks, shading), line(data, OUTLINE))
}

/** A closed path from its right half, which starts and ends at x = 0 and has only absolute M, L, Q and C. */
export function symmetric(half: string): string {
  const steps = half.match(/[MLQC][^MLQC]+/g)!.map(step => ({
    command: step[0]!,
    points: pointsOf(step),
  }))
  let back = ''
  for (let index = steps.length - 1; index > 0; index--) {
    const { command, points } = steps[index]!
    const reversed = [...points.slice(0, -1).reverse(), steps[index - 1]!.points.at(-1)!]
    back += command + reversed.map(([x, y]) => `${-x} ${y}`).join(' ')
  }
  return `${half}${back}z`
}

function pointsOf(step: string): [x: number, y: number][] {
  const numbers = step.match(/-?[\d.]+/g)!.map(Number)
  return Array.from({ length: numbers.length / 2 }, (_, index) => [
    numbers[2 * index]!,
    numbers[2 * index + 1]!,
  ])
}

export function faded(opacity: number, ...shapes: Shape[]): Shape {
  return pen => {
    pen.context.save()
    pen.context.globalAlpha *= opacity
    for (const shape of shapes) shape(pen)
    pen.context.restore()
  }
}

/** What shines of itself, and goes out when the figure dies. */
export function lit(...shapes: Shape[]): Shape {
  return pen => faded(pen.pose.power, ...shapes)(pen)
}

/** A halo. The colour has six hex digits. */
export function glow(x: number, y: number, radius: number, color: string): Shape {
  return lit(({ context }) => {
    const halo = context.createRadialGradient(x, y, 0, x, y, radius)
    halo.addColorStop(0, `${color}bb`)
    halo.addColorStop(1, `${color}00`)
    context.fillStyle = halo
    context.fillRect(x - radius, y - radius, 2 * radius, 2 * radius)
  })
}

/** Shapes are written for the right side; this puts them on the left. */
export function mirrored(...shapes: Shape[]): Shape {
  const draw = group(...shapes)
  return pen => {
    pen.context.save()
    pen.context.scale(-1, 1)
    draw({ ...pen, side: -pen.side })
    pen.context.restore()
  }
}

export const pair = (...shapes: Shape[]) => group(mirrored(...shapes), ...shapes)

/** Turns and stretches about the point, then shifts. */
export function moved(pivotX: number, pivotY: number, move: Move, ...shapes: Shape[]): Shape {
  const { x = 0, y = 0, turn = 0, wide = 1, tall = 1 } = move
  return pen => {
    const { context } = pen
    context.save()
    context.translate(pivotX + x, pivotY + y)
    context.rotate((turn * Math.PI) / 180)
    context.scale(wide, tall)
    context.translate(-pivotX, -pivotY)
    for (const shape of shapes) shape(pen)
    context.restore()
  }
}

export function joint(name: JointName, x: number, y: number, ...shapes: Shape[]): Shape {
  return pen => moved(x, y, pen.pose.joints[name]?.({ x, y, side: pen.side }) ?? {}, ...shapes)(pen)
}

/** Where a mood has no shape of its own, the dead look hurt and all others calm. */
export function byMood(shapes: { calm: Shape; hurt: Shape } & Partial<Record<Mood, Shape>>): Shape {
  return pen => {
    const { mood } = pen.pose
    const shape = shapes[mood] ?? (mood === 'dead' ? shapes.hurt : shapes.calm)
    shape(pen)
  }
}
