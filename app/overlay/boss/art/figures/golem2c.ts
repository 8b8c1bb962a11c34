/*
 * Puts together a brass boiler whose two arms share an upper arm and shoulder but end in different
 * tools. Both arms are drawn on the positive x side, and the drill arm is mirrored only when the
 * figure is composed. The chimney leads the body's list, so the boiler covers its foot, and the
 * head closes it.
 */
import { embers } from '../faces.ts'
import type { Figure } from '../figure.ts'
import { IRON, STEEL, studs } from '../parts.ts'
import {
  byMood,
  chip,
  flat,
  glow,
  group,
  INK,
  joint,
  line,
  lit,
  mirrored,
  moved,
  oval,
  pair,
  rod,
  solid,
  symmetric,
} from '../shapes.ts'

const BRASS = '#e3a83c'
const COPPER = '#c5653a'
const PATINA = '#35b8a0'
const LIGHT = '#9dff4a'

const leg = joint(
  'leg',
  28,
  -70,
  rod('M28-70L34-26', 14, IRON),
  solid(oval(32, -48, 13, 11), COPPER),
  solid('M16-32H52L54-18Q70-16 70 0H12z', BRASS, line('M10-4H72', 7, IRON)),
)

const chimney = group(
  joint(
    'float',
    52,
    -234,
    lit(solid('M46-234Q34-244 46-252Q50-266 64-260Q80-262 78-248Q82-236 66-236Q56-228 46-234z', '#f3f0fa')),
  ),
  solid('M40-160V-212L35-226H65L60-212V-160z', IRON, line('M38-208H62', 5, COPPER)),
)

/**
 * The dial narrows from a ring of radius 28 to a dark disc of 19 and a lit one of 18, leaving a
 * dark rim of 1. The bars come last to stay in front of the glow.
 */
const trunk = group(
  solid('M-34-84H34V-60H-34z', IRON, line('M-18-80V-62M0-80V-62M18-80V-62', 2)),
  solid(
    symmetric('M0-172L46-172Q60-172 60-156L56-92Q54-78 40-78L0-78'),
    BRASS,
    line('M-62-156H62M-60-94H60', 2.2),
    pair(studs(STEEL, 2.6, [46, -164], [28, -164], [42, -86], [22, -86], [46, -126])),
  ),
  solid(oval(0, -124, 28), PATINA),
  chip(oval(0, -124, 19), INK),
  lit(flat(oval(0, -124, 18), LIGHT)),
  glow(0, -124, 34, LIGHT),
  line('M-9-140V-108M0-142V-106M9-140V-108', 3.5),
)

/**
 * Used by both arms, so moving its lower end at (96, -96) means refitting the mace's cuff and the
 * drill's collar.
 */
const upperArm = rod('M66-152L92-118L96-96', 13, IRON)
const shoulder = solid(
  'M54-138Q50-176 78-174Q102-168 98-138z',
  PATINA,
  studs(STEEL, 2.6, [68, -146], [86, -146]),
)

/**
 * One spike pointing along positive x is turned about the ball's centre in steps of 45 degrees.
 * Seven of eight places are filled; the gap at 285 is where the cuff meets the ball from above.
 * The ball follows and covers the spike bases.
 */
const maceArm = joint(
  'arm',
  66,
  -152,
  upperArm,
  shoulder,
  solid('M82-116H110V-88H82z', COPPER),
  ...[-60, -15, 30, 75, 120, 165, 210].map(turn =>
    moved(96, -68, { turn }, chip('M118-76L135-68L118-60z', STEEL)),
  ),
  solid(oval(96, -68, 26), IRON, studs(STEEL, 4.5, [96, -68], [83, -78], [109, -78], [86, -54], [106, -54])),
)

const drillArm = joint(
  'arm',
  66,
  -152,
  upperArm,
  shoulder,
  solid(
    'M78-92H116L117-80L111-76L112-64L106-58L106-46L100-20L91-40L92-48L85-56L86-64L78-73z',
    IRON,
    line('M76-72L118-84M82-55L114-67M88-39L108-49', 5, STEEL),
  ),
  solid('M78-114H114V-90H78z', BRASS),
)

const JAW = symmetric('M0-178L8-187L15-178L23-187L28-180L38-192L33-163L0-160')

/**
 * The fins start 24 from their turning centre, inside the dome, so the dome drawn after them hides
 * their feet. When hurt, the jaw drops by 11 and tilts over a dark patch that fills the opening.
 */
const head = joint(
  'head',
  0,
  -172,
  ...[-56, -28, 0, 28, 56].map(turn => moved(0, -202, { turn }, solid('M-9-226L-5-245H5L9-226z', PATINA))),
  pair(chip('M30-208H40V-188H30z', COPPER)),
  solid(
    symmetric('M0-230Q32-230 33-200L33-172L0-172'),
    BRASS,
    flat(symmetric('M0-204L28-213L28-193L0-192'), INK),
  ),
  embers(15, -200, 7, LIGHT),
  byMood({
    calm: solid(JAW, COPPER),
    hurt: group(flat('M-24-187H24V-170H-24z', INK), moved(0, -176, { y: 11, turn: 8 }, solid(JAW, COPPER))),
  }),
)

/** Brass: a boiler on legs, with a mace for one hand and a drill for the other. */
export const golem2c: Figure = {
  death: 'crumble',
  seat: 58,
  shape: group(pair(leg), joint('body', 0, -70, chimney, trunk, maceArm, mirrored(drillArm), head)),
}
