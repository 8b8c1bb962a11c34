/*
 * Draws the skeleton king in three layers, because the cape has to hang behind the legs and the
 * trunk in front of them. That takes two body joints, one on each side of the legs, and both need
 * the same name and pivot at (0, -66) for cape and trunk to move as one. The sword arm is used as
 * drawn and the shield arm is mirrored.
 */
import { embers } from '../faces.ts'
import type { Figure } from '../figure.ts'
import { fist, GOLD, held, IRON, LEATHER, STEEL, studs } from '../parts.ts'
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

const BONE = '#f4ecd4'
const CAPE = '#c2264b'
const LIGHT = '#ff4d5e'

const cape = joint(
  'sway',
  0,
  -150,
  solid(
    symmetric('M0-156L38-152Q66-100 76-34L58-46L50-24L34-42L20-26L0-40'),
    CAPE,
    flat(symmetric('M0-150L24-146Q40-90 44-20L0-20'), '#6d1239'),
  ),
)

/**
 * The kneecap sits on the bend of the bone at (26, -38), so the two have to be moved together.
 */
const leg = joint(
  'leg',
  15,
  -66,
  rod('M15-66L26-38L22-12', 8, BONE),
  chip(oval(26, -38, 7.5), BONE),
  solid('M12 0Q10-16 24-15Q44-14 46 0z', BONE, line('M30 0V-6M38 0V-5', 2)),
)

/**
 * The spine goes first and shows through only between the ribcage and the belt. The collar plates
 * go last, over the tops of the ribs.
 */
const trunk = group(
  rod('M0-146V-74', 8, BONE),
  solid(symmetric('M0-78L26-78L30-54L18-60L12-46L0-52'), '#4b3a9e'),
  chip('M-27-83H27V-73H-27z', GOLD),
  chip(oval(0, -78, 6), LIGHT),
  solid(
    symmetric('M0-144Q34-148 35-126Q35-104 20-92L0-102'),
    BONE,
    pair(line('M6-130Q20-126 34-132M6-119Q20-114 33-120M6-109Q16-103 28-108', 4)),
  ),
  pair(
    solid(
      'M4-146Q26-166 52-152Q58-140 48-134Q24-132 4-146z',
      '#fff',
      flat(oval(28, -149, 2, 3) + oval(42, -144, 2, 3), INK),
    ),
  ),
)

const swordArm = joint(
  'arm',
  40,
  -138,
  rod('M40-138L58-108L84-104', 7, BONE),
  chip(oval(58, -108, 6.5), BONE),
  held(
    88,
    -104,
    8,
    solid('M-10-18L-12-66L-5-72L-12-78L-12-104L0-126L12-104L10-18z', STEEL, line('M0-24V-102', 2, IRON)),
    rod('M0-12V18', 6, LEATHER),
    solid('M-24-24Q0-16 24-24L20-11H-20z', GOLD),
    chip(oval(0, 21, 6), GOLD),
  ),
  fist(88, -103, 10, BONE),
)

/**
 * This arm has no fist: the bone ends at (60, -104), behind the shield, which spans about x 34 to
 * 102.
 */
const shieldArm = joint(
  'arm',
  40,
  -138,
  rod('M40-138L60-104', 7, BONE),
  solid(
    'M68-132Q84-122 102-124Q106-72 68-50Q30-72 34-124Q52-122 68-132z',
    GOLD,
    chip('M68-123Q80-115 94-116Q95-78 68-60Q41-78 42-116Q56-115 68-123z', '#4b3a9e'),
    line('M46-78L68-100L90-78', 9, GOLD),
    studs(BONE, 3.5, [53, -106], [83, -106], [68, -76]),
  ),
)

/**
 * The jaw precedes the skull, whose base at y -158 hides its top. When hurt, its chin moves from
 * -143 to -133 and a dark patch fills the gap. The crown is tilted by 8 degrees about the middle
 * of its base, so it leans without lifting off.
 */
const head = joint(
  'head',
  0,
  -150,
  byMood({
    calm: solid(
      symmetric('M0-166L24-168L21-148L0-143'),
      BONE,
      line('M-10-164V-153M0-164V-152M10-164V-153', 2),
    ),
    hurt: group(
      flat('M-20-166H20V-146H-20z', INK),
      solid(symmetric('M0-150L18-151L25-164L23-138L0-133'), BONE),
    ),
  }),
  solid(
    symmetric('M0-234C30-234 44-216 44-196Q44-178 28-172L25-159L0-158'),
    BONE,
    pair(flat('M5-195L35-207Q40-180 20-179Q6-179 5-195z', INK), line('M11-167V-158', 2)),
    flat('M0-182L6-171H-6z', INK),
    line('M0-166V-158M-26-220L-20-212L-24-207', 2),
  ),
  embers(20, -191, 7, LIGHT),
  moved(
    0,
    -224,
    { turn: 8 },
    solid(symmetric('M0-258L12-239L32-252L29-219Q14-224 0-224'), GOLD),
    chip(oval(0, -235, 4.5), LIGHT),
  ),
)

/** A dead king who has kept his crown, his cape and his temper. */
export const skeleton: Figure = {
  death: 'crumble',
  seat: 58,
  shape: group(
    joint('body', 0, -66, cape),
    pair(leg),
    joint('body', 0, -66, trunk, swordArm, mirrored(shieldArm), head),
  ),
}
