import { between } from './poses.ts'
import { faded, flat, group, line, moved, oval, pair, type Shape } from './shapes.ts'

/** Effects are drawn about the origin, with `time` running from 0 towards 1. */
type Effect = (time: number) => Shape

const SPARK = 'M0-10Q1.5-1.5 10 0Q1.5 1.5 0 10Q-1.5 1.5-10 0Q-1.5-1.5 0-10z'
/** Keeps a bright effect visible over a white picture. */
const EDGE = 'rgba(36, 18, 58, 0.6)'

const easeOut = (time: number) => 1 - (1 - time) ** 3
const scaled = (size: number, shape: Shape) => moved(0, 0, { wide: size, tall: size }, shape)
const turned = (turn: number, shape: Shape) => moved(0, 0, { turn }, shape)
const around = (count: number, make: (index: number) => Shape) =>
  group(...Array.from({ length: count }, (_, index) => turned((360 * index) / count + 17, make(index))))

function sparks(count: number, reach: number, color: string): Effect {
  return time =>
    around(count, index => {
      const x = (0.25 + 0.75 * easeOut(time)) * reach * (index % 2 ? 0.68 : 1)
      const size = 1.4 * (1 - time)
      return moved(
        0,
        0,
        { x, wide: size, tall: size },
        line(SPARK, 2, EDGE),
        flat(SPARK, index % 3 ? color : '#fff'),
      )
    })
}

/** A blade's trail: its tip races ahead, and its tail catches up. */
function cut(color: string, turn: number, bend: number, { width = 30, y = 0, delay = 0 } = {}): Effect {
  return time => {
    if (time < delay) return group()
    const own = between(time, delay, 1)
    const tail = -122 + 236 * between(own, 0.25, 1) ** 1.5
    const tip = 40 + 82 * easeOut(between(own, 0, 0.35))
    const height = (x: number) => y + bend * ((x / 122) ** 2 - 0.4)
    const middle = (tail + tip) / 2
    const control = 2 * height(middle) - (height(tail) + height(tip)) / 2
    const blade = (half: number) =>
      `M${tail} ${height(tail)}Q${middle} ${control - half} ${tip} ${height(tip)}Q${middle} ${control + half} ${tail} ${height(tail)}z`
    const half = width * (1 - own ** 2)
    return turned(
      turn,
      group(line(blade(half), 3, EDGE), flat(blade(half), color), flat(blade(half / 2), '#fff')),
    )
  }
}

function burst(color: string, points: number, reach: number): Effect {
  const corners = Array.from({ length: 2 * points }, (_, index) => {
    const radius = reach * (index % 2 ? 0.4 : index % 4 ? 0.75 : 1)
    const angle = (index * Math.PI) / points
    return `${radius * Math.sin(angle)} ${radius * Math.cos(angle)}`
  })
  const data = `M${corners.join('L')}z`
  const star = group(line(data, 4, EDGE), flat(data, color), scaled(0.6, flat(data, '#fff')))
  return time => turned(25 * time, scaled(time === 0 ? 0.75 : 1 - between(time, 0.1, 0.6), star))
}

function ring(color: string, reach: number): Effect {
  return time => {
    const circle = oval(0, 0, reach * (0.3 + 0.7 * easeOut(time)))
    const width = 10 * (1 - time) ** 2
    return group(line(circle, 1.3 * width, EDGE), line(circle, width, color))
  }
}

function bolt(color: string): Effect {
  const data = 'M34-135L-36-14L-4-18L-30 110L44-46L10-40z'
  const shape = group(line(data, 11, EDGE), line(data, 7, color), flat(data, '#fff'))
  return time => moved(0, 0, { wide: 1 - between(time, 0.2, 0.9), turn: 5 * Math.cos(time * 25) }, shape)
}

function together(...effects: Effect[]): Effect {
  return time => group(...effects.map(effect => effect(time)))
}

const GOLD = '#ffd93d'
const PINK = '#ff3da5'
const CYAN = '#22d3ee'
const FIRE = '#ff8a2b'
const VIOLET = '#b877ff'

export const HIT_EFFECTS: Effect[] = [
  together(cut(CYAN, 38, 36), sparks(6, 90, CYAN)),
  together(burst(GOLD, 8, 74), sparks(6, 100, GOLD)),
  together(...[-30, 0, 30].map(y => cut(PINK, 122, -20, { y, width: 17 })), sparks(5, 80, PINK)),
  together(cut(GOLD, -8, -46), sparks(6, 96, GOLD)),
  together(ring(CYAN, 104), burst(CYAN, 10, 80), sparks(5, 96, CYAN)),
  together(cut(FIRE, 42, 14), cut(GOLD, 138, -14, { delay: 0.15 }), sparks(8, 100, FIRE)),
  together(bolt(VIOLET), sparks(8, 104, VIOLET)),
  together(cut(VIOLET, 20, 90), cut(CYAN, 200, 90), sparks(6, 70, CYAN)),
  together(cut(FIRE, -66, 40, { width: 38 }), sparks(7, 96, GOLD)),
  together(cut(PINK, 168, 0, { width: 14 }), burst(PINK, 4, 66), sparks(4, 86, PINK)),
]

export const CRIT_EFFECT = together(
  ring(PINK, 134),
  burst(FIRE, 12, 118),
  cut(GOLD, 42, 12, { width: 32 }),
  cut(PINK, 138, -12, { width: 32, delay: 0.08 }),
  sparks(14, 136, GOLD),
)

const CLOUD = oval(-34, -2, 20, 11) + oval(-12, -10, 19) + oval(12, -18, 20) + oval(24, -3, 16, 12)

/** Kicked up to both sides of the origin, and gone at 1. */
export const dust: Effect = time => {
  if (time <= 0 || time >= 1) return group()
  const size = 0.5 + 0.6 * easeOut(time)
  const puff = moved(
    0,
    0,
    { x: 84 + 34 * time, y: -10 * time, wide: size, tall: size },
    flat(CLOUD, '#ddd3ea'),
  )
  return faded(1 - time ** 2, pair(puff))
}
