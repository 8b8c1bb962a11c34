/*
 * Builds this pad's table from stock asset id to Drawing in absolute scene units. Shell, triggers
 * and bumpers are mirrored around AXIS, while the wells, d-pad and face buttons have centres of
 * their own because the layout under the thumbs isn't symmetric. The d-pad and the face buttons
 * each exist as one combined picture and as single pale pieces for a press, built from the same
 * points so that the pieces land exactly on the whole.
 */
import { xbox } from '#contracts/controller/profiles/xbox.ts'
import {
  BLACK,
  bevel,
  type Drawing,
  engraved,
  gloss,
  key,
  type Material,
  mirrored,
  named,
  thumbStick,
  WHITE,
} from './drawing.ts'
import { disc, HOUSE, lettering, put, symmetric, withTwin } from './paths.ts'

/** Known by one heavy shell, sticks at different heights, a d-pad in a dish and four coloured letters. */

const AXIS = 200
const LINE = 1.3
const boxes = xbox.layout.runtime.stockAssets
const KEY: Material = ['#4c5264', '#30343f']

/**
 * As both ends lie on x = 200, the mirrored half closes flush. The bridge ends at y = 51.6 and the
 * lip starts at 215.4, each 1.4 away from this shell's edges at 53 and 214.
 */
const SHELL = symmetric(
  AXIS,
  'M200,53 L160,53 C152,53 147,51 138,51 C114,51 84,56 66,65 C53,72 47,88 41,108 C29,146 18.6,196 19,236 C19.4,266 32,286 52,286 C66,286 78,268 94,249 C108,232 121,215 146,214 L200,214',
)
const BRIDGE = symmetric(AXIS, 'M200,39.4 L152,39.4 C154,43 155.4,47 156,51.4 L200,51.6')
const LIP = symmetric(
  AXIS,
  'M200,215.4 L146,215.4 C122,216.4 109,233 95,250 C84,263 76,275 67,282 C80,283 92,268 104,256 C117,242 128,226 148,225.4 L200,225.4',
)
/**
 * Written as two discs, since a twin would put the second stick at the height of the first. The
 * radius of 27 leaves 5 units around a stick of 22.
 */
const WELLS = `${disc(99.2, 106, 27)} ${disc(247.4, 159.1, 27)}`

const trigger = key(
  'M75,46.4 C75,30 80,14 92,11 C99,9.2 107,8.4 112,9 C119,10 120.4,22 120.4,35.4 C104,36.6 88,40 75,46.4Z',
  BLACK,
  LINE,
)
const bumper = key(
  'M65,63.4 C65,55 72,48.6 82,45.2 C100,39.4 122,37 138,37.2 C148,37.4 153,42 154.6,51.2 C149,50.6 145,49.6 138,49.6 C114,49.6 84,54.4 65,63.4Z',
  BLACK,
  LINE,
)

/**
 * A fixed pair, so it can be spread into the cx and cy parameters. Its x mirrors the right
 * stick's: 400 - 247.4 = 152.6.
 */
const DPAD = [152.6, 159.1] as const
/**
 * The upper arm, left open at its base. It runs clockwise from -8,-8 to 8,-8, and a quarter turn
 * moves that start to 8,-8, exactly where the unturned arm ends.
 */
const ARM = 'M-8,-8 L-8,-21 C-8,-23 -7,-23.8 -5,-24 C-2,-24.4 2,-24.4 5,-24 C7,-23.8 8,-23 8,-21 L8,-8'
const arms = [0, 1, 2, 3].map(turns => put(ARM, ...DPAD, 1, turns))
/**
 * The arms join into one outline because each starts where the one before ended. Only the first
 * keeps its M; the others begin with L, as a further M would split the cross into open pieces.
 */
const CROSS = `${arms.map((arm, index) => (index ? arm.replace('M', 'L') : arm)).join(' ')}Z`
const arrow = (turns: number) => engraved(put('M-3.4,-15 L0,-19.4 L3.4,-15Z', ...DPAD, 1, turns), 0, 0.7)
/**
 * Closing the arm through the centre gives a wedge, so the four presses meet along diagonals
 * without overlapping.
 */
const pressedArm = (turns: number) => key(put(`${ARM} L0,0Z`, ...DPAD, 1, turns), WHITE, 0, ...arrow(turns))

/**
 * The centres lie 27 units around 300.8,104.1. The keys double as the letters drawn, so each needs
 * strokes in LETTERS.
 */
const FACES = {
  Y: [300.8, 77.1, '#ffd23e'],
  B: [327.8, 104.1, '#ff5d5d'],
  A: [300.8, 131.1, '#5fdc6b'],
  X: [273.8, 104.1, '#4aa8ff'],
} as const

/**
 * Any number of letters become one Drawing: their discs form a single shape, and each letter adds
 * a dark line and a coloured one over it.
 */
function faceButtons(...letters: Array<keyof typeof FACES>): Drawing {
  const shape = letters.map(letter => disc(FACES[letter][0], FACES[letter][1], 13.4)).join(' ')
  const marks = letters.flatMap(letter => {
    const [cx, cy, color] = FACES[letter]
    const path = lettering(letter, cx, cy, 12.4)
    return engraved(path, 2.5, 1, color)
  })
  return key(shape, KEY, 1.1, ...marks)
}

/** Pale like the pressed arms: a press is shaded by its art, and dark art would dull it. */
const pressedFace = (letter: keyof typeof FACES): Drawing => ({ ...faceButtons(letter), material: WHITE })

/**
 * The height is fixed at 106; the callers pass 172 and 228, both 28 from the axis.
 */
const smallButton = (cx: number, mark: string) =>
  key(disc(cx, 106, 8.6), KEY, 1.1, ...engraved(put(mark, cx, 106), 1.1, 0.6))

/**
 * Ink is painted over shading, so the wells hide the inner half of the blurred 9 wide ring and
 * only the part outside darkens the shell.
 */
export const xboxDrawings: Record<string, Drawing> = {
  'xbox-stock-shell': {
    shape: SHELL,
    material: WHITE,
    outline: LINE,
    shading: [...bevel(SHELL, 8), { path: WELLS, width: 9, color: '#000', opacity: 0.2, blur: 2.4 }],
    ink: [
      { path: WELLS, color: '#1c1e28' },
      { path: disc(...DPAD, 27), color: '#2c303d' },
      { path: disc(AXIS, 73, 14.4) },
      { path: 'M195,128 L205,128', width: 9.6 },
      { path: 'M195,128 L205,128', width: 7.4, color: '#343846' },
      gloss(withTwin(AXIS, 'M58,92 C45,128 33,182 32,228'), 6),
    ],
  },
  'xbox-stock-undercarriage': key(`${BRIDGE} ${LIP}`, BLACK, LINE),
  'xbox-lt-fill-stock': named(trigger, 'LT', 99, 26.5, 9.5),
  'xbox-rt-fill-stock': named(mirrored(AXIS, trigger), 'RT', 301, 26.5, 9.5),
  'xbox-lb-stock': bumper,
  'xbox-rb-stock': mirrored(AXIS, bumper),
  'xbox-ls-stock': thumbStick(boxes['xbox-ls-stock']!, 22),
  'xbox-rs-stock': thumbStick(boxes['xbox-rs-stock']!, 22),
  'xbox-dpad-stock': key(CROSS, ['#5a6074', '#343846'], 1.1, ...[0, 1, 2, 3].flatMap(arrow), {
    path: disc(...DPAD, 5),
    opacity: 0.3,
  }),
  'xbox-dpad-up-stock': pressedArm(0),
  'xbox-dpad-right-stock': pressedArm(1),
  'xbox-dpad-down-stock': pressedArm(2),
  'xbox-dpad-left-stock': pressedArm(3),
  'xbox-face-buttons-stock': faceButtons('Y', 'B', 'A', 'X'),
  'xbox-face-y-stock': pressedFace('Y'),
  'xbox-face-b-stock': pressedFace('B'),
  'xbox-face-a-stock': pressedFace('A'),
  'xbox-face-x-stock': pressedFace('X'),
  'xbox-view-stock': smallButton(
    172,
    'M-1.6,1.2 L-4,1.2 L-4,-3.4 L1.6,-3.4 L1.6,-1.2 M-1.6,-1.2 L4,-1.2 L4,3.4 L-1.6,3.4Z',
  ),
  'xbox-menu-stock': smallButton(228, 'M-3.8,-3 L3.8,-3 M-3.8,0 L3.8,0 M-3.8,3 L3.8,3'),
  'xbox-logo-light-stock': { shape: put(HOUSE, AXIS, 73, 8.6), material: WHITE, outline: 0 },
}
