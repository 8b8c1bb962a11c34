/*
 * Assembles the huntress with the quiver at the very back, then the two arms, and the trunk and
 * head in front. The bow arm is drawn as it stands, while the dagger arm is drawn on the same side
 * and mirrored. Each weapon is listed before its fist, so the fingers close over the grip.
 */
import { eyes, IVORY, mouth } from '../faces.ts'
import type { Figure } from '../figure.ts'
import { fist, GOLD, goatLegs, held, LEATHER, STEEL, studs } from '../parts.ts'
import { chip, group, joint, line, mirrored, moved, pair, rod, solid, symmetric } from '../shapes.ts'

const SKIN = '#c58af0'
const FUR = '#6a55b8'
const HAIR = '#ff4f9a'
const ARMOUR = '#1fb5b0'

/**
 * Relative path commands let both arrows share one feather outline, shifted to x -7 and 7. The
 * case follows and hides the lower shafts.
 */
const quiver = moved(
  0,
  0,
  { x: -30, y: -140, turn: -38 },
  ...[-7, 7].map(x => group(line(`M${x} 0V-30`), chip(`M${x}-24l-6-8v-16l6 6l6-6v16z`, IVORY))),
  solid('M-13-14H13L10 50H-10z', LEATHER),
)

const trunk = group(
  solid(
    symmetric('M0-154Q24-154 31-142L20-108L26-86L0-82'),
    ARMOUR,
    line('M-28-146L0-122L28-146M0-122V-96', 3, GOLD),
  ),
  solid(symmetric('M0-94L27-98L40-72L22-76L14-62L0-54'), LEATHER, line('M-30-94L0-88L30-94', 5, GOLD)),
)

/**
 * The string is a line of 3.5 with an ivory line of 1.4 on top, which leaves a thin dark edge. The
 * bow's belly passes through (2, 0), close to the origin, so that is where the hand holds it.
 */
const bow = held(
  92,
  -122,
  0,
  line('M-20-80V80', 3.5),
  line('M-20-80V80', 1.4, IVORY),
  rod('M-14-92Q-26-80-12-68Q22-40 2 0Q22 40-12 68Q-26 80-14 92', 6, GOLD),
)

/**
 * Drawn with the blade upwards; the turn of 150 degrees points it down and away from the body.
 */
const dagger = held(
  62,
  -90,
  150,
  solid('M-6-10Q-10-34 4-54Q10-30 6-10z', STEEL),
  chip('M-11-14H11V-8H-11z', GOLD),
)

/**
 * The tail of hair comes first and falls behind the skull, while the fringe comes after the skull
 * and covers the horn roots as well.
 */
const head = joint(
  'head',
  0,
  -154,
  joint(
    'sway',
    -24,
    -206,
    solid(
      'M-22-214C-66-232-92-196-84-166Q-82-150-100-142Q-58-132-56-168Q-54-190-26-190z',
      HAIR,
      line('M-46-206Q-72-196-70-160', 2, '#b8246c'),
    ),
  ),
  pair(
    solid(
      'M8-212Q10-256 56-264Q34-246 30-206z',
      '#f5e6c8',
      line('M11-226L32-218M17-240L35-230M28-252L41-241', 2),
    ),
    solid('M28-190L60-204Q52-176 28-174z', SKIN),
    studs(GOLD, 3.5, [42, -175]),
  ),
  solid(symmetric('M0-220Q33-220 33-188Q30-162 0-148'), SKIN, pair(line('M20-170L28-173', 2.5, '#fff'))),
  solid('M-35-180Q-42-226 0-226Q42-226 35-180Q30-200 12-206L0-196L-12-206Q-30-200-35-180z', HAIR),
  eyes(15, -183, 9, '#10b8c8'),
  line('M-2-170H2', 2.2),
  mouth(-160, 8, group(chip('M5-162L8-156L10-164z', IVORY), line('M-9-162Q2-158 13-166', 2.6))),
)

/** The huntress: an ibex's horns, a flying tail of hair and a longbow. */
export const satyr3: Figure = {
  death: 'topple',
  seat: 50,
  shape: group(
    goatLegs(FUR, GOLD),
    joint(
      'body',
      0,
      -80,
      quiver,
      joint(
        'arm',
        28,
        -142,
        rod('M28-142L58-124L88-122', 11, SKIN),
        rod('M66-123L78-122', 12, LEATHER),
        bow,
        fist(93, -122, 10, SKIN),
      ),
      mirrored(
        joint('arm', 28, -142, rod('M28-142L50-116L60-94', 11, SKIN), dagger, fist(61, -92, 10, SKIN)),
      ),
      trunk,
      head,
    ),
  ),
}
