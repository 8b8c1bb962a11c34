import type { Box } from '#contracts/controller/pad-profile.ts'
import { disc, flip, lettering } from './paths.ts'

export const INK = '#12141d'
export const ENGRAVING = '#7c859c'

/** The top and the bottom colour of a material. */
export type Material = readonly [string, string]
export const BLACK: Material = ['#5a6074', '#343846']
export const WHITE: Material = ['#ffffff', '#d5d9e6']

/** A line when it has a `width`, else an area. */
export interface Mark {
  path: string
  width?: number
  color?: string
  opacity?: number
  blur?: number
}

/** In the units of the pad's scene. */
export interface Drawing {
  shape: string
  material: Material
  /** The width of the line around it. */
  outline: number
  /** Light and shade, which a colour mostly covers. */
  shading?: Mark[]
  /** What shows whatever the colour; with an `opacity`, in part. */
  ink?: Mark[]
}

/** The scene's `stock-ink-filter` makes this solid again, under the colour. */
const INK_OPACITY = 0.17

export function mirrored(axis: number, drawing: Drawing): Drawing {
  const marks = (list: Mark[] = []) => list.map(mark => ({ ...mark, path: flip(axis, mark.path) }))
  return {
    ...drawing,
    shape: flip(axis, drawing.shape),
    shading: marks(drawing.shading),
    ink: marks(drawing.ink),
  }
}

export const inked = (drawing: Drawing, ...ink: Mark[]): Drawing => ({
  ...drawing,
  ink: [...(drawing.ink ?? []), ...ink],
})

/** A pale mark with a dark edge: it reads on any colour. A `width` of 0 fills the path. */
export function engraved(path: string, width: number, edge: number, color = '#e4e8f2'): Mark[] {
  return [
    { path, width: width + 2 * edge },
    { path, width, color },
  ]
}

/** Lettering on a trigger. */
export const named = (drawing: Drawing, name: string, cx: number, cy: number, height: number) =>
  inked(drawing, ...engraved(lettering(name, cx, cy, height), height * 0.16, height * 0.085))

/** A streak of light that keeps a coloured shell round. */
export const gloss = (path: string, width: number): Mark => ({
  path,
  width,
  color: '#fff',
  opacity: 0.42,
  blur: width / 2.5,
})

/** Rounds an edge off, to about this depth. */
export function bevel(shape: string, depth: number): Mark[] {
  return [{ path: shape, width: depth * 2, color: '#000', opacity: 0.3, blur: depth / 2 }]
}

export function key(shape: string, material: Material, outline: number, ...ink: Mark[]): Drawing {
  return { shape, material, outline, shading: bevel(shape, outline * 1.2), ink }
}

/** A thumb stick from above: a ridged rim around a hollow. */
export function thumbStick({ x, y, width, height }: Box, radius: number): Drawing {
  const [cx, cy] = [x + width / 2, y + height / 2]
  const ridges = Array.from({ length: 36 }, (_, index) => {
    const point = (part: number) =>
      [Math.cos, Math.sin].map((along, axis) =>
        ([cx, cy][axis]! + along((index * Math.PI) / 18) * radius * part).toFixed(2),
      )
    return `M${point(0.8)} L${point(0.91)}`
  })
  return {
    shape: disc(cx, cy, radius),
    material: ['#687087', '#343846'],
    outline: radius * 0.06,
    shading: [
      { path: disc(cx, cy, radius * 0.68), color: '#30343f' },
      { path: disc(cx, cy + radius * 0.16, radius * 0.45), color: '#596074', blur: radius * 0.12 },
    ],
    ink: [
      { path: ridges.join(' '), width: radius * 0.04, opacity: 0.4 },
      { path: disc(cx, cy, radius * 0.68), width: radius * 0.05, opacity: 0.85 },
      { path: disc(cx, cy, radius * 0.68), opacity: 0.16 },
    ],
  }
}

function draw({ path, width, color = INK, opacity, blur }: Mark): string {
  const paint = width
    ? `fill="none" stroke="${color}" stroke-width="${Number(width.toFixed(2))}"`
    : `fill="${color}"`
  const faint = opacity ? ` opacity="${opacity}"` : ''
  return `<path d="${path}" ${paint}${faint}${blur ? ` filter="url(#blur-${blur.toFixed(1)})"` : ''}/>`
}

export function svgFile({ x, y, width, height }: Box, content: string[]): string {
  const frame = `viewBox="${x} ${y} ${width} ${height}" stroke-linecap="round" stroke-linejoin="round"`
  return `<svg xmlns="http://www.w3.org/2000/svg" ${frame}>\n${content.join('\n')}\n</svg>\n`
}

export const lineArt = (box: Box, marks: Mark[]) => svgFile(box, marks.map(draw))

export function render(box: Box, { shape, material, outline, shading = [], ink = [] }: Drawing): string {
  const area = `x="${box.x}" y="${box.y}" width="${box.width}" height="${box.height}"`
  const blurs = new Set([...shading, ...ink].flatMap(mark => mark.blur?.toFixed(1) ?? []))
  return svgFile(box, [
    '<defs>',
    `<path id="shape" d="${shape}"/><clipPath id="inside"><use href="#shape"/></clipPath>`,
    `<linearGradient id="material" x2="0" y2="1"><stop stop-color="${material[0]}"/><stop offset="1" stop-color="${material[1]}"/></linearGradient>`,
    ...[...blurs].map(
      blur =>
        `<filter id="blur-${blur}" filterUnits="userSpaceOnUse" ${area}><feGaussianBlur stdDeviation="${blur}"/></filter>`,
    ),
    `<mask id="plastic" maskUnits="userSpaceOnUse" ${area}><rect ${area} fill="#fff"/>`,
    ...ink.map(mark => draw({ ...mark, color: '#000' })),
    '</mask>',
    '<g id="face" clip-path="url(#inside)"><use href="#shape" fill="url(#material)"/>',
    ...[...shading, ...ink].map(draw),
    '</g>',
    '</defs>',
    `<g opacity="${INK_OPACITY}"><use href="#shape" stroke="${INK}" stroke-width="${Number((outline * 2).toFixed(2))}"/><use href="#face"/></g>`,
    '<use href="#face" mask="url(#plastic)"/>',
  ])
}
