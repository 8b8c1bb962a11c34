/*
 * Layers the old satyr from back to front: arms, leaf mantle, then head. The mantle hides the
 * shoulder ends of both arms, and the beard falls over the mantle because it belongs to the later
 * head. The floating leaves sit inside the free arm's joint and the staff inside the mirrored one,
 * so each moves with its hand.
 */
import { eyes, mouth } from '../faces.ts'
import type { Figure } from '../figure.ts'
import { fist, goatEar, goatLegs, held, WOOD } from '../parts.ts'
import {
  chip,
  flat,
  glow,
  group,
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

const SKIN = '#b9a8a0'
const FUR = '#7d7490'
const BEARD = '#f6f3ff'
const LEAF = '#3fa35a'
const ANTLER = '#dcb67e'
const LIGHT = '#ffd24a'

/**
 * The dark lower layer goes first, and the lighter leaves overlap its upper half.
 */
const mantle = group(
  solid(
    symmetric('M0-140L44-140Q66-100 66-58L52-68L44-48L30-64L16-46L0-62'),
    '#26764f',
    pair(line('M46-72L42-96M17-58V-86', 2)),
  ),
  solid(
    symmetric('M0-156Q40-160 54-136L64-104L46-110L40-90L26-106L0-88'),
    LEAF,
    pair(line('M38-102L32-128M52-116L42-138', 2)),
  ),
)

/**
 * The origin is the grip, about 100 above the foot of the shaft, which leaves the foot close to
 * the ground when held at y -108. The orb has a dull copy under its lit one, so the crook is not
 * empty without the light. The hanging leaf swings from its own pivot on the shaft.
 */
const staff = held(
  92,
  -108,
  3,
  rod('M0 100Q-7 50 1 10Q6-30-2-62C-28-70-24-106 2-108Q16-108 20-96', 7, WOOD),
  glow(2, -84, 34, LIGHT),
  chip(oval(2, -84, 11), '#b98a3a'),
  lit(chip(oval(2, -84, 11), LIGHT), flat(oval(-1, -87, 4), '#fff')),
  joint('sway', 2, -54, line('M2-54L16-40', 2), chip('M16-42Q30-32 24-14Q10-24 16-42z', '#ff6a3d')),
)

/**
 * One leaf is turned by 0, 120 and 240 degrees about the centre that the glow and the floating
 * joint also use; move all of them together.
 */
const leaves = joint(
  'float',
  92,
  -150,
  glow(92, -150, 36, '#9dff4a'),
  ...[0, 120, 240].map(turn =>
    moved(92, -150, { turn }, chip('M92-154Q86-174 108-176Q110-158 92-154z', '#9ddc4a')),
  ),
)

/**
 * The beard comes before the eyes and mouth, which would otherwise be covered. The moustache and
 * nose follow the mouth and overlap it.
 */
const head = joint(
  'head',
  0,
  -150,
  pair(
    rod(
      'M14-204Q24-230 52-236Q66-240 70-258M28-226Q20-240 24-256M46-235Q42-246 46-260M36-230Q52-218 66-222',
      6,
      ANTLER,
    ),
    goatEar(26, -186, SKIN),
  ),
  solid(symmetric('M0-216Q32-216 32-186Q30-160 0-148'), SKIN),
  pair(chip('M0-205Q2-222 18-218Q14-204 0-205zM16-206Q24-218 36-206Q26-198 16-206z', LEAF)),
  chip('M0-215L5-207L0-199L-5-207z', LIGHT),
  joint(
    'sway',
    0,
    -166,
    solid(
      'M-31-178Q-18-164 0-168Q18-164 31-178Q38-146 22-124L18-132Q14-104-4-88Q-2-106-12-120L-18-114Q-38-144-31-178z',
      BEARD,
      line('M-12-146L-8-130M10-146L7-126', 2, '#b5accf'),
    ),
  ),
  eyes(15, -184, 8.5, '#f0a010', BEARD),
  mouth(-153, 9, line('M-8-152Q0-157 8-152')),
  pair(chip('M0-168Q20-172 28-150Q10-152 0-162z', BEARD)),
  chip('M-7-174H7Q6-165 0-164Q-6-165-7-174z', '#5c4a66'),
)

/** The elder of the wood: antlers, a mantle of leaves and a crooked staff. */
export const satyr2: Figure = {
  death: 'slump',
  seat: 48,
  shape: group(
    goatLegs(FUR, '#3f3552'),
    joint(
      'body',
      0,
      -80,
      joint('arm', 40, -136, rod('M40-136L66-104L86-108', 12, SKIN), fist(88, -110, 10, SKIN), leaves),
      mirrored(
        joint('arm', 40, -136, rod('M40-136L66-104L88-108', 12, SKIN), staff, fist(92, -108, 11, SKIN)),
      ),
      mantle,
      head,
    ),
  ),
}
