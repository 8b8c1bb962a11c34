/*
 * Builds this pad's table from stock asset id to Drawing, plus two finished SVG texts for
 * calibration that need no further rendering. Unlike the sticks and buttons, which are centred on
 * the profile's boxes, the large shapes are fixed paths in scene units, with their right sides
 * derived around AXIS. The same few outlines are reused across layers: the light strip, for
 * instance, appears as a dark groove, as an asset of its own and as the calibration glow. Changing
 * one path therefore changes several pictures.
 */
import type { Box } from '#contracts/controller/pad-profile.ts'
import { ps5 } from '#contracts/controller/profiles/ps5.ts'
import {
  BLACK,
  bevel,
  type Drawing,
  ENGRAVING,
  engraved,
  gloss,
  key,
  lineArt,
  type Material,
  mirrored,
  named,
  thumbStick,
  WHITE,
} from './drawing.ts'
import { disc, dots, HOUSE, put, symmetric, withTwin } from './paths.ts'

/** Known by two pale wings around a dark middle, a wide touchpad edged with light, and sticks side by side. */

const AXIS = 200.4
const LINE = 1.3
const boxes = ps5.layout.runtime.stockAssets
/**
 * The const assertion makes this a pair rather than an array of unknown length, so both halves of
 * a destructured centre are plain numbers. A box that isn't in the profile throws while the module
 * loads.
 */
const middle = ({ x, y, width, height }: Box) => [x + width / 2, y + height / 2] as const

/**
 * Two separate closed outlines, not one joined at the axis: the start at x = 113.5 has its twin at
 * 400.8 - 113.5 = 287.3, and the touchpad lies between them.
 */
const WINGS = withTwin(
  AXIS,
  'M113.5,8 C95,7 64,11 46,20 C28,34 8,105 3,175 C0,215 6,250 22,261 C29,265.5 36,263 39,254 C51,218 64,170 90,131 C102,113 126,100 124,74 C122,55 117,28 113.5,8Z',
)
/**
 * Starts and ends at x = 200.4, as symmetric needs to close it without a slant.
 */
const TOUCHPAD = symmetric(
  AXIS,
  'M200.4,3.5 C170,3.5 142,4.5 125,6.6 C121,7.2 120,10 120.6,13 L130.5,67 C133,80 141,86 154,86 L200.4,86',
)
const CORE = symmetric(
  AXIS,
  'M200.4,8 L112,10 L60,60 L32,245 C32,258 42,263 52,261.5 C62,260 67,249 72,237 C82,212 89,186 106,178 C116,173.5 128,175.5 140,175.5 L200.4,175.5',
)
/**
 * A thin closed band that follows the touchpad's edge. Along the bottom it runs from y = 87.8 to
 * 90.4, so it is 2.6 thick and starts 1.8 below the touchpad's own edge at 86. Both halves end on
 * the axis, where they meet; a change to the touchpad's side or bottom has to be repeated here.
 */
const LIGHT = withTwin(
  AXIS,
  'M115.6,12 L118.8,12 L128.7,67.4 C131.4,81.4 140,87.8 154,87.8 L200.4,87.8 L200.4,90.4 L154,90.4 C138.6,90.6 128.4,83.4 125.5,68Z',
)

/**
 * Negative y values reach above the scene's origin, and mapPoints accepts the minus sign when this
 * is mirrored.
 */
const trigger = key(
  'M55,-3.4 C55,-20 62,-35 78,-36.2 C96,-37.4 102,-26 103,-10.6 C88,-11.2 70,-8.8 55,-3.4Z',
  BLACK,
  LINE,
)
const bumper = key(
  'M48,16.6 C47,8 50,1.6 58,-1.6 C72,-6.6 90,-9 102,-8 C107,-7.6 109,-3 109,5.8 C90,5.6 64,9.4 48,16.6Z',
  BLACK,
  LINE,
)

/** Smoked, so that a white press shows on it. */
const GLASS: Material = ['#b4bbcd', '#8a92a8']
/** Lies under the scene's white glyph, which would be lost on a pale button. */
const GLYPH_BED = '#3b4259'
const ARROW_KEY =
  'M-6,-13.6 L6,-13.6 C9,-13.6 10.6,-12 10.6,-9 L10.6,2 C10.6,4 10,5.2 8.6,6.6 L2.4,12.6 C1,14 -1,14 -2.4,12.6 L-8.6,6.6 C-10,5.2 -10.6,4 -10.6,2 L-10.6,-9 C-10.6,-12 -9,-13.6 -6,-13.6Z'

/**
 * Only the triangle is turned; glyphX and glyphY are added in scene directions beforehand. The
 * right key passes turns 1 with 5.95 and -1.3, so its bed lies right of the centre and slightly
 * above it, and its tip points right.
 */
function arrowKey(id: string, turns: number, glyphX: number, glyphY: number): Drawing {
  const [cx, cy] = middle(boxes[id]!)
  const bed = put('M-3,1.6 L0,-1.6 L3,1.6Z', cx + glyphX, cy + glyphY, 1, turns)
  // The bed is both filled and stroked: the 2 wide line adds one unit all around and rounds the
  // corners.
  return key(
    put(ARROW_KEY, cx, cy, 1, turns),
    GLASS,
    1.1,
    { path: bed, color: GLYPH_BED },
    { path: bed, width: 2, color: GLYPH_BED },
  )
}

/**
 * The glyph's coordinates are offsets from the box's centre, and even closed glyphs stay hollow
 * because a width makes them lines.
 */
function faceButton(id: string, glyph: string): Drawing {
  const [cx, cy] = middle(boxes[id]!)
  return key(disc(cx, cy, 12.4), GLASS, 1.1, { path: put(glyph, cx, cy), width: 3.1, color: GLYPH_BED })
}

const create = key(
  'M102,27.4 C101.2,22.6 107.6,21.6 108.4,26.2 L110.2,37 C111,41.8 104.6,42.8 103.8,38.2Z',
  GLASS,
  1,
)

/**
 * Every key must match a stock asset id, as that is how the writer looks it up. In the
 * undercarriage, ink order matters: the bar of 5.6 comes before the one of 3.2, leaving a dark
 * edge of 1.2. The shell joins wings and touchpad into one shape but bevels them separately, 7 and
 * 2 deep.
 */
export const ps5Drawings: Record<string, Drawing> = {
  'ps5-stock-undercarriage': {
    shape: CORE,
    material: ['#3a3e4e', '#20222c'],
    outline: LINE,
    shading: bevel(CORE, 6),
    ink: [
      { path: LIGHT, width: 4 },
      { path: withTwin(AXIS, disc(136.55, 130.45, 30.5)), width: 1.2 },
      { path: withTwin(AXIS, disc(136.55, 130.45, 27.5)), opacity: 0.9 },
      { path: `${dots(AXIS, 101, 5, 6.4, 1.4)} ${dots(AXIS, 107, 4, 6.4, 1.4)}` },
      ...engraved(put(HOUSE, AXIS, 128, 8), 0, 1.1),
      { path: 'M193.4,151 L207.4,151', width: 5.6 },
      { path: 'M193.4,151 L207.4,151', width: 3.2, color: ENGRAVING },
    ],
  },
  'ps5-stock-shell': {
    shape: `${WINGS} ${TOUCHPAD}`,
    material: WHITE,
    outline: LINE,
    shading: [...bevel(WINGS, 7), ...bevel(TOUCHPAD, 2)],
    ink: [
      gloss(withTwin(AXIS, 'M43,38 C28,64 17,120 14,176'), 5),
      gloss('M136,13 C170,10 231,10 265,13', 3.5),
    ],
  },
  'ps5-stock-light': { shape: LIGHT, material: WHITE, outline: 0 },
  'ps5-l2-fill-stock': named(trigger, 'L2', 80, -20.5, 9.5),
  'ps5-r2-fill-stock': named(mirrored(AXIS, trigger), 'R2', 321, -20.5, 9.5),
  'ps5-l1-stock': bumper,
  'ps5-r1-stock': mirrored(AXIS, bumper),
  'ps5-dup-stock': arrowKey('ps5-dup-stock', 0, -0.15, -6.85),
  'ps5-dright-stock': arrowKey('ps5-dright-stock', 1, 5.95, -1.3),
  'ps5-ddown-stock': arrowKey('ps5-ddown-stock', 2, -0.15, 4.8),
  'ps5-dleft-stock': arrowKey('ps5-dleft-stock', 3, -5.95, -1.3),
  'ps5-ls-stock': thumbStick(boxes['ps5-ls-stock']!, 23.5),
  'ps5-rs-stock': thumbStick(boxes['ps5-rs-stock']!, 23.5),
  'ps5-cross-stock': faceButton('ps5-cross-stock', 'M-6.25,-5.95 L6.45,6.65 M6.45,-5.95 L-6.25,6.65'),
  'ps5-circle-stock': faceButton('ps5-circle-stock', disc(0, 0, 7.7)),
  'ps5-square-stock': faceButton('ps5-square-stock', 'M-6.5,-6.5 L6.5,-6.5 L6.5,6.5 L-6.5,6.5Z'),
  'ps5-triangle-stock': faceButton('ps5-triangle-stock', 'M-7.3,4.35 L0,-7.7 L7.3,4.35Z'),
  'ps5-create-stock': create,
  'ps5-options-stock': mirrored(AXIS, create),
}

/** What calibration shows faintly over the pad. */
export const ps5Outlines = {
  'ps5-base': lineArt(ps5.layout.runtime.baseImage!, [
    { path: `${WINGS} ${TOUCHPAD} ${CORE}`, width: 1.5, color: '#fff' },
  ]),
  'ps5-glow': lineArt(ps5.layout.runtime.controllerGlow!, [{ path: LIGHT, color: '#39bdf8' }]),
}
