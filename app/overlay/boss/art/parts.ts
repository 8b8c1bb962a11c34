import { flat, group, joint, line, moved, oval, pair, type Shape, solid } from './shapes.ts'

export const STEEL = '#c9d6e8'
export const IRON = '#68708f'
export const GOLD = '#ffc933'
export const WOOD = '#a8683a'
export const LEATHER = '#7a4630'

export function fist(x: number, y: number, radius: number, skin: string): Shape {
  const fingers = [-0.35, 0.2].map(height => `M${x + 0.1 * radius} ${y + height * radius}h${radius}`)
  return solid(oval(x, y, radius, 0.95 * radius), skin, line(fingers.join(''), 2.2))
}

/** Something that is drawn upright about the origin, put into the hand at that point. */
export const held = (x: number, y: number, turn: number, ...shapes: Shape[]) =>
  joint('weapon', x, y, moved(0, 0, { x, y, turn }, ...shapes))

/** Shaggy thighs over thin shanks and cloven hooves. */
export const goatLegs = (fur: string, hoof: string) =>
  pair(
    joint(
      'leg',
      18,
      -78,
      solid('M25-46L43-44L37-28L40-12L23-12L21-28z', fur),
      solid('M21-16H41L47 0H17z', hoof, line('M32 0V-9', 2.5)),
      solid(
        'M0-92Q30-100 44-82L54-80L49-72L58-64L51-60L54-50L45-48L40-34L33-42L25-36L22-47L12-48L12-56Q0-60 0-70z',
        fur,
        line('M18-72l4 8l3-7M32-62l4 8l3-8', 2),
      ),
    ),
  )

export const goatEar = (x: number, y: number, skin: string) =>
  moved(
    0,
    0,
    { x, y },
    joint(
      'sway',
      0,
      0,
      solid('M0-6Q18-14 36 2Q16 14 0 7z', skin, flat('M6 0Q16-5 27 2Q16 6 6 2z', '#e8798a')),
    ),
  )

export const studs = (color: string, radius: number, ...points: [x: number, y: number][]) =>
  group(...points.map(([x, y]) => group(flat(oval(x, y, radius), color), line(oval(x, y, radius), 1.5))))
