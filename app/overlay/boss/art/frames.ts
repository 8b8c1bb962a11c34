import { type BossSet, type ClipName, SLASH_CRIT_COUNT, SLASH_HIT_COUNTS } from '../sprites/manifest.ts'
import { CRIT_EFFECT, dust, HIT_EFFECTS } from './effects.ts'
import { FIGURES } from './figures.ts'
import { between, MOTIONS } from './poses.ts'
import { moved, type Pose, type Shape } from './shapes.ts'

/** Frames are painted when they are shown. As pictures they would be a thousand files and many megabytes. */
export interface Frame {
  name: string
  draw(context: CanvasRenderingContext2D): void
}

export const FRAME_SIZE = 350
const MIDDLE = FRAME_SIZE / 2
const GROUND = 312
const CHEST = 204
/** Horns and crowns must stay below the health bar at the top of the bob. */
const FIGURE_SCALE = 0.9
const UNPOSED: Pose = { mood: 'calm', power: 1, joints: {} }

type Painter = (context: CanvasRenderingContext2D, time: number) => void

function makeFrames(folder: string, count: number, paint: Painter): Frame[] {
  return Array.from({ length: count }, (_, index) => ({
    name: `${folder}/${String(index).padStart(3, '0')}`,
    draw: context => paint(context, index / count),
  }))
}

function paintAt(context: CanvasRenderingContext2D, y: number, shape: Shape, pose = UNPOSED): void {
  moved(0, 0, { x: MIDDLE, y }, shape)({ context, pose, side: 1 })
}

function paintCharacter(set: BossSet, clip: ClipName, sizeAt = (_time: number) => 1): Painter {
  const figure = FIGURES[set.id]
  return (context, time) => {
    const stance = MOTIONS[clip](time, figure)
    const size = sizeAt(time)
    const posed = moved(
      0,
      0,
      { wide: FIGURE_SCALE, tall: FIGURE_SCALE },
      moved(0, 0, stance.whole, figure.shape),
    )
    paintAt(context, GROUND, moved(0, -40, { wide: size, tall: size }, posed), stance)
    if (stance.flash) {
      context.save()
      context.globalCompositeOperation = 'source-atop'
      context.fillStyle = `rgba(255, 110, 120, ${stance.flash})`
      context.fillRect(0, 0, FRAME_SIZE, FRAME_SIZE)
      context.restore()
    }
    if (clip === 'dying') paintAt(context, GROUND, dust(between(time, 0.48, 0.92)))
  }
}

export const characterFrames = (set: BossSet, clip: ClipName) =>
  makeFrames(`${set.id}/${clip}`, set.clips[clip] ?? 0, paintCharacter(set, clip))

/** The run or the walk, on the way here from afar. */
export function spawnFrames(set: BossSet, gait: 'run' | 'walk'): Frame[] {
  const sizeAt = (time: number) => 1 - 0.7 * (1 - between(time, 0, 0.85)) ** 2
  return makeFrames(`${set.id}/spawn`, set.clips[gait] ?? 0, paintCharacter(set, gait, sizeAt))
}

/** Variants count from 1. */
export const hitFrames = (variant: number) =>
  makeFrames(`slash/hit/${variant}`, SLASH_HIT_COUNTS[variant - 1]!, (context, time) =>
    paintAt(context, CHEST, HIT_EFFECTS[variant - 1]!(time)),
  )

export const critFrames = () =>
  makeFrames('slash/crit', SLASH_CRIT_COUNT, (context, time) => paintAt(context, CHEST, CRIT_EFFECT(time)))
