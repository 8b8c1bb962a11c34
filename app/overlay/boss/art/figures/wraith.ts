import { embers } from '../faces.ts'
import type { Figure } from '../figure.ts'
import { fist, held, IRON, STEEL } from '../parts.ts'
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
  rod,
  solid,
  symmetric,
} from '../shapes.ts'

const ROBE = '#6f4fd0'
const DARK_ROBE = '#47309a'
const LIGHT = '#6dffc4'
const HAND = '#cdf5e6'

const robe = group(
  joint(
    'sway',
    0,
    -110,
    solid(
      'M-44-110H44Q58-70 50-40L36-54Q34-22 10-12Q18-30 6-44Q-14-14-52-16Q-32-32-36-52L-62-42Q-50-76-44-110z',
      DARK_ROBE,
    ),
  ),
  solid(
    'M-36-166H36Q46-116 58-68L38-80L28-54L12-76L-4-48L-18-76L-38-56L-42-80L-60-72Q-46-116-36-166z',
    ROBE,
    line('M-18-116L-22-88M16-112L20-86', 2.5, DARK_ROBE),
  ),
  rod('M-40-116Q0-98 40-116', 3, STEEL),
)

const sleeve = solid(
  'M30-162Q58-156 82-130L80-84L68-98L60-80L52-102Q34-116 30-136z',
  ROBE,
  flat('M74-134L90-130L84-80Q68-110 74-134z', INK),
)

const scytheArm = joint(
  'arm',
  36,
  -150,
  sleeve,
  held(
    88,
    -122,
    7,
    rod('M0 76Q6 0 0-124', 6, '#8a6a7c'),
    solid('M4-130Q-66-152-116-88Q-58-116 4-100z', STEEL, line('M-112-91Q-58-118 0-102', 9, LIGHT)),
    chip('M-7-132H9L22-118L9-100H-7z', IRON),
  ),
  fist(89, -122, 10, HAND),
)

const flame = joint(
  'float',
  102,
  -140,
  glow(102, -160, 38, LIGHT),
  lit(
    chip(
      'M102-140C80-142 84-164 94-172Q94-164 99-164Q96-180 108-192Q106-178 116-168C124-156 118-141 102-140z',
      LIGHT,
    ),
    flat(oval(102, -152, 7, 9), '#fff'),
  ),
)

const claw = joint(
  'arm',
  36,
  -150,
  sleeve,
  rod('M80-118L98-120L116-130M98-120L104-131M92-120L88-130', 5, HAND),
  flame,
)

const head = joint(
  'head',
  0,
  -160,
  solid(symmetric('M0-176L40-176L58-150L38-150L32-134L16-144L0-126'), DARK_ROBE),
  solid(
    'M0-148Q-44-152-50-178Q-48-220-20-236Q-28-246-44-246Q-14-260 14-238Q46-220 50-178Q44-152 0-148z',
    ROBE,
  ),
  chip(symmetric('M0-220Q30-206 36-180Q26-158 0-156'), '#160a2b'),
  embers(16, -188, 9, LIGHT),
  lit(
    byMood({
      calm: line('M-15-171L-9-165L-4-170L0-164L4-170L9-165L15-171', 2.4, LIGHT),
      hurt: flat(oval(0, -168, 5, 8), LIGHT),
    }),
  ),
  chip('M0-150L7-141L0-131L-7-141z', LIGHT),
)

/** An empty hood with a scythe, that never touches the ground. */
export const wraith: Figure = {
  death: 'deflate',
  seat: 22,
  shape: joint(
    'body',
    0,
    -90,
    robe,
    scytheArm,
    mirrored(claw),
    moved(0, -150, { y: 8, wide: 0.94, tall: 0.88 }, head),
  ),
}
