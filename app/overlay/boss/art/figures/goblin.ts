/*
 * Builds the goblin from SVG path pieces around x 0, with the soles at y 0 and negative y pointing
 * up. The legs stand apart from the body joint, which pivots at y -46 and carries the arms, trunk
 * and head. Order is depth: the knife arm precedes the trunk and is partly hidden by it, while the
 * bomb arm comes last and lies in front of the head.
 */
import { eyes, IVORY, maw, mouth } from '../faces.ts'
import type { Figure } from '../figure.ts'
import { fist, GOLD, held, LEATHER, STEEL } from '../parts.ts'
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

const SKIN = '#a6d63c'
const SPARK = '#ffb020'

const leg = joint(
  'leg',
  14,
  -46,
  rod('M14-46L28-30L22-12', 9, SKIN),
  solid('M10 0Q8-20 26-17Q44-10 58-20Q60 0 40 0z', LEATHER),
)

/**
 * The hem's lowest points are at y -34, so the seat of 30 brings them to y -4, just above the
 * ground.
 */
const trunk = group(
  solid(
    'M-24-110H24Q38-76 36-40L22-46L14-34L2-44L-12-34L-20-46L-36-40Q-38-76-24-110z',
    '#c9772e',
    line('M-36-60Q0-52 36-60', 8),
    chip('M-7-63H7V-50H-7z', GOLD),
    chip('M10-86L24-84L23-71L10-73z', '#e8b060'),
  ),
  solid('M-28-112H28Q22-92 0-80Q-22-92-28-112z', '#e02f44'),
)

/**
 * Drawn around its own origin and then moved to the hand, where the later fist covers the join.
 * The spark's joint is nested in here, so its pivot (14, -65) is in bomb coordinates, next to the
 * fuse end at (12, -64).
 */
const bomb = moved(
  0,
  0,
  { x: 84, y: -70, turn: 14 },
  rod('M0-52Q2-64 12-64', 2, IVORY),
  chip('M-8-55H8V-42H-8z', GOLD),
  solid(oval(0, -22, 25), '#4c4670', line('M-15-28Q-13-36-6-38', 4, '#fff')),
  joint(
    'float',
    14,
    -65,
    glow(14, -66, 22, SPARK),
    lit(chip('M14-79L17-70L26-71L20-64L24-56L15-60L9-53L9-62L2-68L11-70z', '#ffe45e')),
  ),
)

const knife = held(
  70,
  -66,
  42,
  solid('M-7-12L-10-30L-4-34L-10-42Q-6-58 6-68Q14-40 7-12z', STEEL),
  chip('M-12-15H12V-8H-12z', GOLD),
)

/**
 * The ears come before the skull, which is 52 wide at their height and so hides the sway pivots at
 * x 42.
 */
const head = joint(
  'head',
  0,
  -108,
  pair(
    joint(
      'sway',
      42,
      -156,
      solid(
        'M40-172Q80-196 122-194Q112-170 100-162L92-166L92-155Q72-136 42-136z',
        SKIN,
        flat('M50-162Q78-182 104-184Q80-150 50-146z', '#ef8f86'),
      ),
    ),
  ),
  solid('M-14-196L-20-222L-6-210L2-232L9-210L24-220L16-196z', '#ff6a3d'),
  solid(symmetric('M0-202Q48-202 52-156Q54-114 0-100'), SKIN, line('M-52-180Q0-196 52-180', 9, LEATHER)),
  pair(solid(oval(17, -192, 14), GOLD, chip(oval(17, -192, 8.5), '#7fe7ff'))),
  eyes(23, -154, 13, '#ff9d00', '#47701c'),
  mouth(
    -119,
    14,
    maw(
      'M-38-136Q0-122 38-136Q28-108 0-108Q-28-108-38-136z',
      chip('M-38-138L-28-122L-22-131L-15-118L-8-128L0-117L8-128L15-118L22-131L28-122L38-138z', IVORY),
    ),
  ),
  solid('M-6-150Q-14-134 2-127Q14-136 6-150', SKIN),
)

/** Mostly ears and grin, and the fuse is already burning. */
export const goblin: Figure = {
  death: 'slump',
  seat: 30,
  shape: group(
    pair(leg),
    joint(
      'body',
      0,
      -46,
      mirrored(joint('arm', 24, -98, rod('M24-98L46-72L68-66', 9, SKIN), knife, fist(70, -66, 10, SKIN))),
      trunk,
      head,
      joint('arm', 24, -92, rod('M30-88L52-66L80-66', 9, SKIN), bomb, fist(83, -67, 10, SKIN)),
    ),
  ),
}
