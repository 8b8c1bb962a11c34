/** Paths whose points are all absolute and written "x,y", so that they can be moved as text. */

const round = (value: number) => Math.round(value * 100) / 100
const at = (x: number, y: number) => `${round(x)},${round(y)}`

export function mapPoints(path: string, move: (x: number, y: number) => [number, number]): string {
  return path.replace(/(-?[\d.]+),(-?[\d.]+)/g, (_, x, y) => at(...move(Number(x), Number(y))))
}

export const flip = (axis: number, path: string) => mapPoints(path, (x, y) => [2 * axis - x, y])
export const withTwin = (axis: number, path: string) => `${path} ${flip(axis, path)}`

/** A path drawn around the origin, brought to a place; `turns` are quarters, clockwise. */
export function put(path: string, cx: number, cy: number, scale = 1, turns = 0): string {
  const [sin, cos] = [Math.sin((turns * Math.PI) / 2), Math.cos((turns * Math.PI) / 2)]
  return mapPoints(path, (x, y) => [cx + (x * cos - y * sin) * scale, cy + (x * sin + y * cos) * scale])
}

/** Closes a left half of lines and curves, which runs from the axis to the axis, with its mirror image. */
export function symmetric(axis: number, half: string): string {
  const steps = [...half.matchAll(/([MLC])([^MLC]+)/g)].map(([, command, points]) => ({
    command,
    points: points!.trim().split(/\s+/),
  }))
  const back = steps.slice(1).map(({ command, points }, index) => {
    const controls = points.slice(0, -1).reverse()
    return command + [...controls, steps[index]!.points.at(-1)].join(' ')
  })
  return `${half} ${flip(axis, back.reverse().join(' '))}Z`
}

export function disc(cx: number, cy: number, radius: number): string {
  const arc = `A${round(radius)} ${round(radius)} 0 1 0`
  return `M${at(cx - radius, cy)} ${arc} ${at(cx + radius, cy)} ${arc} ${at(cx - radius, cy)}Z`
}

export const dots = (cx: number, cy: number, count: number, step: number, radius: number) =>
  Array.from({ length: count }, (_, index) => disc(cx + (index - (count - 1) / 2) * step, cy, radius)).join(
    ' ',
  )

/** Single strokes, two units high around the origin: no drawing waits for a font. */
const LETTERS: Record<string, string> = {
  A: 'M-0.8,1 L0,-1 L0.8,1 M-0.5,0.4 L0.5,0.4',
  B: 'M-0.55,-0.05 L0.1,-0.05 C0.9,-0.05 0.9,1 0.1,1 L-0.55,1 L-0.55,-1 L0.05,-1 C0.75,-1 0.75,-0.05 0.05,-0.05',
  L: 'M-0.45,-1 L-0.45,1 L0.55,1',
  R: 'M-0.55,1 L-0.55,-1 L0.05,-1 C0.8,-1 0.8,0.1 0.05,0.1 L-0.55,0.1 M0.05,0.1 L0.6,1',
  T: 'M-0.65,-1 L0.65,-1 M0,-1 L0,1',
  X: 'M-0.75,-1 L0.75,1 M0.75,-1 L-0.75,1',
  Y: 'M-0.8,-1 L0,0.1 L0.8,-1 M0,0.1 L0,1',
  2: 'M-0.55,-0.55 C-0.45,-1.2 0.6,-1.15 0.55,-0.4 C0.5,0.1 -0.2,0.5 -0.55,1 L0.6,1',
}

export const lettering = (text: string, cx: number, cy: number, height: number) =>
  [...text]
    .map((letter, index) =>
      put(LETTERS[letter]!, cx + (index - (text.length - 1) / 2) * height * 0.92, cy, height / 2),
    )
    .join(' ')

/** The mark of every home button: a house, and nobody's logo. */
export const HOUSE =
  'M0,-1 L1,-0.1 L0.72,-0.1 L0.72,0.85 L0.22,0.85 L0.22,0.25 L-0.22,0.25 L-0.22,0.85 L-0.72,0.85 L-0.72,-0.1 L-1,-0.1Z'
