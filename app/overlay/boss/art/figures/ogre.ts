/*
 * Composes the ogre around a single centred eye, which it draws itself for four moods. Both arms
 * reuse one limb, and the mirrored one inserts the club between limb and fist so that the hand
 * covers the handle. The trunk lies behind the arms and the head goes on last.
 */
import { IVORY, mouth } from '../faces.ts'
import type { Figure } from '../figure.ts'
import { fist, GOLD, IRON, LEATHER, STEEL, studs, WOOD } from '../parts.ts'
import {
  byMood,
  chip,
  flat,
  group,
  INK,
  joint,
  line,
  mirrored,
  moved,
  oval,
  pair,
  rod,
  solid,
  symmetric,
} from '../shapes.ts'

const SKIN = '#6fa6dc'
const PELT = '#f0a53a'

/**
 * The nails have a radius of 4.5 and centres at y -5, so they end half a unit above the ground.
 */
const leg = joint(
  'leg',
  36,
  -46,
  solid('M14-56H62L64-20Q78-14 76 0H18Q12-24 14-56z', SKIN),
  studs(IVORY, 4.5, [44, -5], [56, -5], [68, -5]),
)

/**
 * The pelt's spots are path strings from oval joined with +, so five ovals make one flat shape of
 * one colour. The pale belt line repeats the pelt's upper curve and has to follow it.
 */
const trunk = group(
  solid(
    symmetric('M0-190Q52-190 64-152Q92-108 78-68Q60-40 0-40'),
    SKIN,
    flat(oval(0, -92, 56, 44), '#b5d8f5'),
    line('M-5-84Q0-78 5-84', 2.6),
    line('M24-112L44-100M31-112L28-104M40-107L36-99', 2, '#3f6aa8'),
  ),
  solid(
    'M-81-76Q0-48 81-76L76-42L58-46L46-30L28-38L8-22L-12-36L-34-26L-50-42L-74-38z',
    PELT,
    flat(
      oval(-52, -55, 6, 4) +
        oval(-22, -45, 5, 4) +
        oval(10, -40, 6, 5) +
        oval(40, -49, 5, 4) +
        oval(64, -56, 4, 4),
      LEATHER,
    ),
  ),
  rod('M-80-76Q0-48 80-76', 5, '#e4d6bc'),
)

const limb = solid(
  'M52-172Q88-180 102-142Q120-116 116-88L86-84Q80-108 70-124Q48-142 52-172z',
  SKIN,
  flat(oval(84, -152, 3) + oval(92, -140, 2.2) + oval(80, -140, 2), '#4a7fbf'),
)

/**
 * The spikes are listed before the wood, which covers their inner ends. The grip is at the origin,
 * and the handle runs from 28 below it to 40 above, enough to show on both sides of a fist of
 * radius 20.
 */
const club = moved(
  0,
  0,
  { x: 103, y: -80 },
  chip('M14-120L34-124L18-104zM-16-132L-34-138L-20-116zM12-88L30-86L12-74zM-4-148L2-168L10-146z', STEEL),
  solid(
    'M-7 28L-8-40Q-24-100-22-130Q-16-154 4-152Q24-146 22-122Q16-80 8-40L7 28z',
    WOOD,
    line('M-6-132Q-10-110-4-92M8-112L4-70', 2),
    line('M-16-56H16', 9, IRON),
  ),
)

/**
 * Shared by the calm and blinking eye, so the brow holds still while the lid closes.
 */
const BROW = 'M-24-216L0-207L24-216'
/**
 * The hurt and dead drawings replace the whole eye, brow included, with bare strokes.
 */
const eye = byMood({
  calm: group(
    chip(oval(0, -197, 17, 14), '#fffdf2'),
    flat(oval(0, -197, 9), '#e8442e'),
    flat(oval(0, -197, 4.5), INK),
    flat(oval(4, -199, 2.2), '#fff'),
    line(BROW, 9),
  ),
  blink: group(line('M-16-196Q0-186 16-196'), line(BROW, 9)),
  hurt: line('M-18-206L0-196L18-206M-14-190L0-196L14-190', 4),
  dead: line('M-11-208L11-188M11-208L-11-188', 4.5),
})

/**
 * The earring stands outside the pair, so it hangs from one ear only. The tusks are part of the
 * mouth group and go wherever the mouth goes.
 */
const head = joint(
  'head',
  0,
  -160,
  pair(solid(oval(42, -188, 10, 12), SKIN)),
  rod(oval(47, -172, 6), 1.5, GOLD),
  solid(symmetric('M0-230Q32-230 36-196Q52-178 46-158Q36-138 0-138'), SKIN),
  solid('M-10-224Q-8-246 6-258Q6-240 10-224Q0-220-10-224z', IVORY),
  eye,
  line('M-9-176Q0-170 9-176', 2.6),
  mouth(
    -156,
    14,
    group(
      chip('M-24-158L-20-174L-12-162zM12-162L18-171L23-158z', IVORY),
      line('M-32-154Q0-170 32-154', 3.6),
      line('M-10-150Q0-153 10-150', 2),
    ),
  ),
)

/** One eye, one horn, a great belly and half a tree. */
export const ogre: Figure = {
  death: 'slump',
  seat: 26,
  shape: group(
    pair(leg),
    joint(
      'body',
      0,
      -46,
      trunk,
      joint('arm', 62, -158, limb, fist(103, -78, 20, SKIN)),
      mirrored(joint('arm', 62, -158, limb, club, fist(103, -78, 20, SKIN))),
      head,
    ),
  ),
}
