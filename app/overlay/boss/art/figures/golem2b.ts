/*
 * Builds the magma golem, which has no head joint: eyes and jaws belong to the trunk and move with
 * it. The eruption is listed first in the body, so the trunk's rim at about y -200 hides the base
 * of the flames at -192. The arms come last and lie over the trunk's sides.
 */
import { embers, rune } from '../faces.ts'
import type { Figure } from '../figure.ts'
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
  moved,
  oval,
  pair,
  solid,
  symmetric,
  within,
} from '../shapes.ts'

const BASALT = '#6b5670'
const CINDER = '#4f3f5c'
const LAVA = '#ff7a1a'
const FLAME = '#ffd93d'

const leg = joint(
  'leg',
  38,
  -40,
  solid('M20-50H60Q76-24 74 0H16Q12-26 20-50z', CINDER, rune('M38-2L42-14L36-22M58-2L56-12', 2.5, LAVA)),
)

const eruption = joint(
  'float',
  0,
  -196,
  glow(0, -216, 50, LAVA),
  chip(
    'M-26-192Q-40-216-26-236Q-24-222-14-220Q-18-246 6-262Q2-242 16-230Q22-234 22-244Q42-218 26-192z',
    LAVA,
  ),
  flat('M-14-194Q-20-208-10-214Q-4-210-4-220Q-2-232 3-236Q6-220 15-214Q20-204 14-194z', FLAME),
)

const JAWS =
  'M-46-104L-30-96L-22-106L-10-94L0-104L10-94L22-106L30-96L46-104Q44-70 26-62L18-72L8-58L0-68L-8-58L-18-72L-26-62Q-44-70-46-104z'
/**
 * One outline serves as the dark backing, the lava fill, the limit for the flame and the final
 * contour. The flame oval would spill past the notches at x 18 and -18, so it is kept within the
 * jaws.
 */
const furnace = group(
  flat(JAWS, INK),
  lit(flat(JAWS, LAVA), within(JAWS, flat(oval(0, -80, 30, 12), FLAME))),
  line(JAWS),
)

/**
 * The mouth scales about y -84. Its span of -106 to -58 becomes about -112.6 to -50.2 when hurt,
 * and -95 to -71 when dead.
 */
const trunk = group(
  solid(
    symmetric('M0-198L34-200Q40-172 62-152Q90-122 84-82Q76-32 0-30'),
    BASALT,
    rune('M-84-104L-64-96L-60-74L-44-52L-48-36M-60-74L-76-62M84-96L64-84L58-58L36-44M58-58L70-50', 3, LAVA),
    pair(flat('M6-132L52-152Q56-116 28-115Q10-116 6-132z', INK)),
    lit(
      chip(
        'M-42-206H42L40-178Q32-168 27-184Q22-190 18-176Q16-156 8-158Q2-160 2-180Q-4-190-10-180Q-18-168-22-184Q-30-186-32-172Q-40-164-44-176z',
        LAVA,
      ),
    ),
  ),
  embers(29, -129, 13, FLAME),
  byMood({
    calm: furnace,
    hurt: moved(0, -84, { wide: 0.7, tall: 1.3 }, furnace),
    dead: moved(0, -84, { tall: 0.5 }, furnace),
  }),
)

/**
 * The same line is drawn 15 wide and then 10 wide in lava, which leaves a dark edge of 2.5 on
 * either side.
 */
const arm = joint(
  'arm',
  80,
  -130,
  line('M84-130L108-98L110-70', 15),
  lit(line('M84-130L108-98L110-70', 10, LAVA)),
  solid(oval(86, -134, 22, 20), CINDER, rune('M80-152L88-138L102-136', 2.5, LAVA)),
  solid(oval(108, -102, 13, 11), BASALT),
  solid(
    'M92-84Q112-96 130-80Q140-56 128-40Q108-30 90-42Q80-62 92-84z',
    CINDER,
    rune('M102-38V-56M118-38V-56M96-72L110-68L120-78', 2.5, LAVA),
  ),
)

/** Magma: a walking volcano whose face is its belly. */
export const golem2b: Figure = {
  death: 'crumble',
  seat: 32,
  shape: group(pair(leg), joint('body', 0, -40, eruption, trunk, pair(arm))),
}
