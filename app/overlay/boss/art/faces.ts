import {
  byMood,
  chip,
  flat,
  glow,
  group,
  INK,
  line,
  lit,
  moved,
  oval,
  pair,
  type Shape,
  within,
} from './shapes.ts'

export const IVORY = '#fff6dd'
const GULLET = '#5c1236'
const TONGUE = '#ff6f8b'

/** Features are drawn about the origin, with a size of 10. */
const placed = (x: number, y: number, size: number, shape: Shape) =>
  moved(0, 0, { x, y, wide: size / 10, tall: size / 10 }, shape)

const GLARE = 'M-10-1L11-8C14 4 7 9 0 9C-6 9-10 5-10-1z'
const SQUEEZED = 'M9-6L-8 2L9 7'
const CROSSED = 'M-7-6L7 8M7-6L-7 8'

/** A pair of eyes that glare from under their brows. `x` is the middle of the right one. */
export function eyes(x: number, y: number, size: number, iris: string, brow = INK): Shape {
  const eyeball = within(
    GLARE,
    flat(GLARE, '#fffdf2'),
    flat(oval(-0.5, 1, 6), iris),
    flat(oval(-0.5, 1, 3.1), INK),
    flat(oval(1.8, -0.6, 1.5), '#fff'),
  )
  const frown = group(flat('M-14 0L-12-6L14-16L16-9z', brow), line('M-14 0L-12-6L14-16L16-9z', 1.6))
  const eye = byMood({
    calm: group(eyeball, line(GLARE, 2.2), frown),
    blink: group(line('M-9 3Q2 8 11 0', 3), frown),
    hurt: group(line(SQUEEZED, 3.6), moved(0, 0, { y: -3 }, frown)),
    dead: line(CROSSED, 3.6),
  })
  return pair(placed(x, y, size, eye))
}

/** Lights in dark sockets, for those without flesh. */
export function embers(x: number, y: number, size: number, color: string): Shape {
  const open = group(flat(GLARE, color), moved(0, 2, { wide: 0.5, tall: 0.5 }, flat(GLARE, '#fff')))
  const eye = byMood({
    calm: group(glow(0, 1, 20, color), open),
    blink: group(glow(0, 1, 14, color), moved(0, 3, { tall: 0.35 }, open)),
    hurt: group(glow(0, 1, 20, color), line(SQUEEZED, 4, '#fff')),
    dead: line(CROSSED, 3.2, '#a99cc4'),
  })
  return pair(placed(x, y, size, eye))
}

/** A mouth of its own while all is well; everybody howls and lolls alike. */
export function mouth(y: number, size: number, calm: Shape): Shape {
  const howl = 'M-11 5C-12-9 12-9 11 5Q11 9 0 8Q-11 9-11 5z'
  const inside = within(
    howl,
    flat(howl, GULLET),
    flat(oval(0, 9, 7, 5), TONGUE),
    flat('M-9-8H9V-2H-9z', IVORY),
  )
  const lolling = group(chip('M0-1V6C0 11 8 11 8 6V0z', TONGUE), line('M-10 1Q0-4 11 1', 2.4))
  return byMood({
    calm,
    hurt: placed(0, y, size, group(inside, line(howl, 2))),
    dead: placed(0, y, size, lolling),
  })
}

/** An open mouth, with the lines or shapes of its teeth inside. */
export const maw = (data: string, ...teeth: Shape[]) =>
  group(flat(data, GULLET), within(data, ...teeth), line(data, 3))

/** A groove that is filled with light while the figure lives. */
export const rune = (data: string, width: number, color: string) =>
  group(line(data, width + 2.5), lit(line(data, width, color), line(data, width / 3, '#fffbe8')))
