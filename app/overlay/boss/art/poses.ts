import type { ClipName } from '../sprites/manifest.ts'
import type { Figure } from './figure.ts'
import type { Move, Pose } from './shapes.ts'

export interface Stance extends Pose {
  /** Of the whole figure, about the point between its feet. */
  whole: Move
  /** How much of a blow's flash lies on it, from 0 to 1. */
  flash?: number
}

/** `time` runs from 0 towards 1, which is the next loop's 0. */
type Motion = (time: number, figure: Figure) => Stance

const wave = (turns: number) => Math.sin(turns * 2 * Math.PI)

/** How far `time` has come between two moments, from 0 to 1. */
export const between = (time: number, from: number, to: number) =>
  Math.min(1, Math.max(0, (time - from) / (to - from)))

/** Gathers speed, lands at 1 and hops once. */
function drop(time: number, from: number, to: number): number {
  return between(time, from, to) ** 2 - 0.07 * wave(between(time, to, to + 0.2) / 2)
}

const idle: Motion = time => ({
  mood: time > 0.8 && time < 0.86 ? 'blink' : 'calm',
  power: 0.9 + 0.1 * wave(time),
  whole: {},
  joints: {
    body: () => ({ y: 1.5 - 1.5 * wave(time), tall: 1 + 0.02 * wave(time), wide: 1 + 0.012 * wave(time) }),
    head: () => ({ y: -2 * wave(time - 0.12), turn: 1.5 * wave(time + 0.2) }),
    arm: () => ({ turn: -3.5 * wave(time - 0.1) }),
    weapon: () => ({ turn: 3 * wave(time - 0.2) }),
    sway: () => ({ turn: 6 * wave(time - 0.25) }),
    float: ({ side }) => ({ y: 5 * wave(time + side / 5), tall: 1 + 0.05 * wave(2 * time) }),
  },
})

/** Starts in mid-flinch: under a rain of hits the first frame is all that shows. */
const hurt: Motion = time => {
  const force = time === 0 ? 0.8 : (1 - between(time, 0.08, 0.85)) ** 1.6
  const rattle = force * Math.cos(time * 6 * Math.PI)
  return {
    mood: time < 0.6 ? 'hurt' : 'calm',
    power: 1,
    flash: 0.34 * force ** 3,
    whole: { x: 4 * rattle, turn: -3 * force, wide: 1 + 0.02 * force, tall: 1 - 0.06 * force },
    joints: {
      body: () => ({ turn: -3 * force, y: 3 * force }),
      head: () => ({ turn: -9 * force + 3 * rattle, y: -3 * force }),
      arm: () => ({ turn: -11 * force, y: -4 * force }),
      leg: ({ side }) => (side > 0 ? { turn: -14 * force, y: -6 * force } : {}),
      weapon: () => ({ turn: 6 * force }),
      sway: () => ({ turn: 14 * rattle }),
      float: () => ({ y: -8 * force }),
    },
  }
}

/** Two strides a loop. */
function stride(vigour: number): Motion {
  return time => {
    const step = wave(2 * time)
    const swing = wave(2 * time - 0.07)
    return {
      mood: 'calm',
      power: 1,
      whole: { y: -8 * vigour * Math.abs(step), turn: 2 * vigour + 1.5 * step },
      joints: {
        body: () => ({ turn: 2 * vigour - 3 * step }),
        head: () => ({ turn: 3 * swing, y: 2 * Math.abs(step) }),
        arm: ({ side }) => ({ turn: 10 * vigour * swing * side, y: 5 * swing * side }),
        leg: ({ side }) => ({ y: -18 * Math.max(0, step * side), turn: -12 * vigour * step * side }),
        sway: () => ({ turn: 11 * wave(2 * time - 0.2) }),
        float: ({ side }) => ({ y: 5 * step * side }),
      },
    }
  }
}

function gone(time: number): Move {
  const size = 1 - between(time, 0.1, 0.5)
  return { wide: size, tall: size }
}

type Fall = (time: number, seat: number) => Pick<Stance, 'whole' | 'joints'>

const FALLS: Record<Figure['death'], Fall> = {
  topple(time) {
    const fall = drop(time, 0.15, 0.62)
    const size = 1 - 0.08 * fall
    return {
      whole: { turn: -86 * fall, x: 112 * fall ** 0.8, y: -52 * fall, wide: size, tall: size },
      joints: {
        head: () => ({ turn: 8 * fall }),
        arm: () => ({ turn: 14 * fall }),
        leg: ({ side }) => ({ turn: side > 0 ? -16 * fall : 0 }),
        weapon: () => ({ turn: -8 * fall }),
        float: () => gone(time),
        sway: () => ({ turn: -24 * fall }),
      },
    }
  },
  slump(time, seat) {
    const fall = drop(time, 0.15, 0.5)
    const droop = drop(time, 0.35, 0.7)
    return {
      whole: { tall: 1 - 0.1 * fall },
      joints: {
        body: () => ({ y: seat * fall, turn: -5 * droop }),
        head: () => ({ y: 18 * droop, x: -6 * droop, turn: -20 * droop }),
        arm: () => ({ turn: 8 * droop }),
        leg: ({ y }) => ({ y: (-y - 24) * fall, x: 8 * fall, turn: -76 * fall }),
        weapon: ({ x, y }) => ({
          x: -0.4 * x * droop,
          y: (-y - 16) * droop ** 3 - seat * fall,
          turn: -102 * droop,
        }),
        float: () => gone(time),
        sway: () => ({ turn: 18 * droop }),
      },
    }
  },
  crumble(time, seat) {
    const fall = drop(time, 0.15, 0.48)
    const limbs = drop(time, 0.22, 0.6)
    const roll = drop(time, 0.3, 0.72)
    return {
      whole: {},
      joints: {
        body: () => ({ y: seat * fall }),
        head: ({ y }) => ({ y: (-y - seat - 14) * roll, x: 26 * roll, turn: 24 * roll }),
        arm: ({ x, y, side }) => ({
          y: (-y - 34 - 6 * side) * limbs ** 3 - seat * fall,
          x: (102 - x) * limbs,
          turn: 84 * limbs,
          wide: 1 - 0.24 * limbs,
          tall: 1 - 0.24 * limbs,
        }),
        leg: ({ y }) => ({ y: (-y - 24) * fall, x: 22 * fall, turn: -80 * fall }),
        weapon: () => ({ turn: -190 * limbs }),
        sway: () => ({ tall: 1 - 0.4 * fall }),
        float: () => gone(time),
      },
    }
  },
  deflate(time, seat) {
    const sink = between(time, 0.15, 0.8) ** 1.5
    return {
      whole: { y: seat * sink * 0.4, tall: 1 - 0.58 * sink, wide: 1 + 0.05 * sink },
      joints: {
        head: () => ({ y: 60 * sink, turn: -14 * sink, tall: 1 + 0.7 * sink }),
        arm: () => ({ y: 70 * sink, turn: 12 * sink }),
        weapon: () => ({ x: -30 * sink, turn: -96 * sink }),
        float: () => gone(time),
      },
    }
  },
}

const dying: Motion = (time, { death, seat }) => {
  const { whole, joints } = FALLS[death](time, seat)
  const shock = 1 - between(time, 0, 0.3)
  return {
    mood: time < 0.5 ? 'hurt' : 'dead',
    power: 1 - between(time, 0.3, 0.7),
    flash: 0.5 * shock,
    whole: { ...whole, x: (whole.x ?? 0) + 5 * shock * Math.cos(time * 15 * Math.PI) },
    joints,
  }
}

export const MOTIONS: Record<ClipName, Motion> = { idle, hurt, dying, run: stride(1), walk: stride(0.6) }
