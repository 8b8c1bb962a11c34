/*
 * Builds a table from stock asset id to Drawing for this pad, computed once when the module loads.
 * Outlines are written in absolute scene units, mostly for the left side only, and symmetric,
 * withTwin or mirrored produce the right side around AXIS. Small symbols are drawn around the
 * origin instead and moved into place by put. The sticks alone take their centres from the
 * profile's boxes; the other positions are literal numbers here and have to agree with that
 * profile by hand.
 */
import { ps4 } from '#contracts/controller/profiles/ps4.ts'
import {
  BLACK,
  bevel,
  type Drawing,
  ENGRAVING,
  engraved,
  gloss,
  key,
  type Material,
  mirrored,
  named,
  thumbStick,
} from './drawing.ts'
import { disc, dots, HOUSE, put, symmetric, withTwin } from './paths.ts'

/** Known by a flat slab on two round handles, a square touchpad, round trays under the thumbs and four coloured symbols. */

const AXIS = 582
/**
 * Render strokes at twice this, 7.2, and the face covers the inner half, so 3.6 units show outside
 * the shape. Through key it also sets the bevel depth, 3.6 * 1.2 = 4.32.
 */
const LINE = 3.6
const boxes = ps4.layout.runtime.stockAssets
const KEY: Material = ['#4c5264', '#30343f']

/**
 * The half must start and end at x = 582, or the mirrored return would join with a slanted edge.
 * It may use only absolute M, L and C, which symmetric can reverse. The point 374,156 comes back
 * as 790,156, since 2 * 582 - 374 = 790.
 */
const BODY = symmetric(
  AXIS,
  'M582,154 L374,156 C330,156 244,152 200,168 C164,182 150,218 140,268 C124,350 109,480 107,594 C150,612 225,624 280,616 C298,562 312,508 336,478 C352,514 390,534 432,534 C470,534 500,517 517,492 L582,492',
)
const GRIPS = withTwin(
  AXIS,
  'M107,598 C150,616 225,628 278.6,620 C262,674 238,718 184,718 C130,718 104,672 107,598Z',
)
/**
 * The twin's centre falls at x = 887. The arrow keys sit 45 units from the left centre and the
 * face buttons 69 units from the right one, so moving a tray means moving its four buttons too.
 */
const TRAYS = withTwin(AXIS, disc(277, 298, 116))
const CROSS =
  'M-40,-94 L40,-94 L40,-40 L94,-40 L94,40 L40,40 L40,94 L-40,94 L-40,40 L-94,40 L-94,-40 L-40,-40Z'
const COLLARS = withTwin(AXIS, disc(431.7, 434, 86))
const TOUCHPAD = symmetric(
  AXIS,
  'M582,144 L448,144 C439,144 434,149 434,158 L434,292 C434,308 442,316 458,316 L582,316',
)

/**
 * The right trigger is this one mirrored first and lettered afterwards; the other order would flip
 * the letters as well. Its label stands at 1164 - 278 = 886.
 */
const trigger = key(
  'M222,110 C222,72 240,44 278,44 C316,44 334,70 334,105 C296,101 256,103 222,110Z',
  BLACK,
  LINE,
)
const bumper = key(
  'M204,156 C203,134 210,121 230,116 C262,108 304,107 332,112 C348,115 353,128 353,150 C304,149 244,147 204,156Z',
  BLACK,
  LINE,
)

/**
 * The pointed end faces down, towards the middle of the d-pad when the key sits at the top.
 * Quarter turns 1, 2 and 3 keep it pointing inwards for the right, bottom and left keys.
 */
const ARROW_KEY =
  'M-16,-36 L16,-36 C24,-36 28,-32 28,-24 L28,4 C28,9 26.5,12.5 23,16 L6,33 C2.5,36.5 -2.5,36.5 -6,33 L-23,16 C-26.5,12.5 -28,9 -28,4 L-28,-24 C-28,-32 -24,-36 -16,-36Z'
const arrowKey = (cx: number, cy: number, turns: number) =>
  key(
    put(ARROW_KEY, cx, cy, 1, turns),
    KEY,
    LINE,
    ...engraved(put('M-10,-8 L0,-21 L10,-8Z', cx, cy, 1, turns), 0, 2.2),
  )

/**
 * The symbol is stroked 5.4 wide over a dark line of 10.2. For the circle, put moves only the
 * comma pairs and leaves the arc radii at 17, which works because the scale here is 1.
 */
function faceButton(cx: number, cy: number, symbol: string, color: string): Drawing {
  const path = put(symbol, cx, cy)
  return key(disc(cx, cy, 31.4), KEY, LINE, ...engraved(path, 5.4, 2.4, color))
}

const share = key('M383,189 C383,172 409,172 409,189 L409,215 C409,232 383,232 383,215Z', KEY, LINE)

export const ps4Drawings: Record<string, Drawing> = {
  'ps4-base-image': {
    shape: BODY,
    material: ['#646b82', '#3c4152'],
    outline: LINE,
    shading: [...bevel(BODY, 16), { path: TRAYS, color: '#757d96' }, { path: COLLARS, color: '#3c4050' }],
    ink: [
      { ...gloss(withTwin(AXIS, 'M152,410 C143,460 137,515 135,570'), 14), opacity: 0.26 },
      { path: TRAYS, width: 3, opacity: 0.7 },
      { path: withTwin(AXIS, put(CROSS, 277, 298)), opacity: 0.16 },
      { path: COLLARS, width: 3, opacity: 0.7 },
      { path: withTwin(AXIS, disc(431.7, 434, 70)), opacity: 0.92 },
      { path: `${dots(AXIS, 346, 5, 17, 4)} ${dots(AXIS, 362, 4, 17, 4)} ${dots(AXIS, 378, 3, 17, 4)}` },
    ],
  },
  'ps4-bottom-grips': {
    shape: GRIPS,
    material: ['#454a5c', '#2c303d'],
    outline: LINE,
    shading: bevel(GRIPS, 12),
  },
  'ps4-l2-fill-stock': named(trigger, 'L2', 278, 77, 26),
  'ps4-r2-fill-stock': named(mirrored(AXIS, trigger), 'R2', 886, 77, 26),
  'ps4-l1-stock': bumper,
  'ps4-r1-stock': mirrored(AXIS, bumper),
  'ps4-touchpad-stock': key(
    TOUCHPAD,
    KEY,
    LINE,
    {
      path: Array.from({ length: 7 }, (_, row) => dots(AXIS, 190 + row * 17, 15, 17.5, 1.7)).join(' '),
      color: ENGRAVING,
      opacity: 0.6,
    },
    { path: 'M478,163 L686,163', width: 5, color: '#5aa9ff' },
  ),
  'ps4-share-stock': share,
  'ps4-options-stock': mirrored(AXIS, share),
  'ps4-ps-stock': key(disc(AXIS, 437.3, 21.6), KEY, LINE, {
    path: put(HOUSE, AXIS, 437.3, 12),
    color: '#c9cfdf',
  }),
  'ps4-dup-stock': arrowKey(277, 253, 0),
  'ps4-dright-stock': arrowKey(322, 298, 1),
  'ps4-ddown-stock': arrowKey(277, 343, 2),
  'ps4-dleft-stock': arrowKey(232, 298, 3),
  'ps4-ls-image': thumbStick(boxes['ps4-ls-image']!, 61),
  'ps4-rs-image': thumbStick(boxes['ps4-rs-image']!, 61),
  'ps4-cross-stock': faceButton(887, 367, 'M-14,-14 L14,14 M14,-14 L-14,14', '#84b4ff'),
  'ps4-circle-stock': faceButton(956, 298, disc(0, 0, 17), '#ff7076'),
  'ps4-square-stock': faceButton(818, 298, 'M-14,-14 L14,-14 L14,14 L-14,14Z', '#f59ad8'),
  'ps4-triangle-stock': faceButton(887, 229, 'M-17,11 L0,-18 L17,11Z', '#4fe0b5'),
}
