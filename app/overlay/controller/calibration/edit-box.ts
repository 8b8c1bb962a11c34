import type { Box, Circle, GlyphBox } from '#contracts/controller/pad-profile.ts'

/** Whatever the tool can move. A circle with a dot is a stick. */
export type EditableBox = Box | GlyphBox | (Circle & { dotR?: number })

export function moveBox(box: EditableBox, dx: number, dy: number): void {
  if ('cx' in box) Object.assign(box, { cx: box.cx + dx, cy: box.cy + dy })
  else Object.assign(box, { x: box.x + dx, y: box.y + dy })
}

/** Shrinks for a step below 0, but never to less than can be grabbed. */
export function growBox(box: EditableBox, step: number): void {
  if ('cx' in box) {
    box.r = Math.max(box.dotR === undefined ? 4 : 8, box.r + 0.5 * step)
    if (box.dotR !== undefined) box.dotR = Math.max(4, box.dotR + 0.2 * step)
  } else if ('size' in box) box.size = Math.max(8, box.size + step)
  else Object.assign(box, { width: Math.max(8, box.width + step), height: Math.max(8, box.height + step) })
}

const READOUT_NAMES = {
  cx: 'cx',
  cy: 'cy',
  r: 'r',
  dotR: 'dotR',
  x: 'x',
  y: 'y',
  size: 'size',
  width: 'w',
  height: 'h',
}

export const BOX_FIELDS = Object.keys(READOUT_NAMES)

export function describeBox(box: EditableBox): string {
  const fields = new Map(Object.entries(box))
  return Object.entries(READOUT_NAMES)
    .filter(([field]) => typeof fields.get(field) === 'number')
    .map(([field, name]) => `${name}=${fields.get(field).toFixed(1)}`)
    .join(' ')
}
