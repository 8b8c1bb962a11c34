/*
 * Draws the piper on the shared goat legs, with one arm bent to the hip and the other raising the
 * pipes. Both arms precede the trunk, so the chest covers their shoulder ends. The notes hang from
 * the body joint and not from the arm, so they float beside the pipes without following the hand.
 */
import { eyes, IVORY, maw, mouth } from '../faces.ts'
import type { Figure } from '../figure.ts'
import { fist, goatEar, goatLegs, held } from '../parts.ts'
import { chip, flat, group, joint, line, mirrored, oval, pair, rod, solid, symmetric } from '../shapes.ts'

const SKIN = '#f2a878'
const FUR = '#b8502a'
const HORN = '#ecd09a'

const trunk = group(
  solid(
    symmetric('M0-156Q30-156 38-142L28-104L30-84L0-80'),
    SKIN,
    pair(line('M3-124Q14-118 26-126', 2.2)),
    line('M-34-150L32-92', 9, '#3f9b4a'),
  ),
  solid('M-34-96L-22-92L-12-98L0-91L12-98L22-92L34-96L36-76L0-58L-36-76z', FUR),
)

/**
 * The tubes start at one height and shorten by 9 each: index 0 is at x -24 with length 64, index 4
 * at x 16 with length 28. Even the shortest ends at y -10, below the band that ties them at -28 to
 * -20.
 */
const pipes = held(
  84,
  -128,
  12,
  ...[0, 1, 2, 3, 4].map(index => solid(`M${index * 10 - 24}-38h10v${64 - index * 9}h-10z`, '#e9c25a')),
  chip('M-26-28H28V-20H-26z', '#d8304a'),
)

/**
 * Each stem stands 6 right of its note's centre, just inside the radius of 7, so the two stay
 * joined.
 */
const tune = joint(
  'float',
  108,
  -190,
  chip(`${oval(98, -186, 7, 5.5)}${oval(120, -191, 7, 5.5)}`, '#ff5fb4'),
  rod('M104-187V-212L126-217V-192', 2.5, '#ff5fb4'),
)

const head = joint(
  'head',
  0,
  -156,
  pair(goatEar(28, -176, SKIN)),
  solid('M-12-156H12Q12-136-4-126Q0-136-8-140z', FUR),
  solid(symmetric('M0-228Q36-228 36-194Q34-162 0-148'), SKIN),
  solid(
    'M-36-204Q-44-230-22-234Q-16-250 0-242Q18-252 24-234Q44-230 36-204Q26-216 16-212Q8-220 0-208Q-8-220-16-212Q-26-216-36-204z',
    FUR,
  ),
  pair(
    solid(
      'M16-226C34-262 86-246 82-208C80-180 48-176 42-196Q40-212 54-214Q52-200 60-200C72-206 64-232 44-224Q34-220 30-212z',
      HORN,
      line('M32-242L38-221M52-246L50-226M72-235L61-222M82-212L66-211M72-186L62-200', 2),
    ),
  ),
  eyes(16, -190, 9.5, '#58b830', FUR),
  line('M-4-177L0-174L4-177', 2.4),
  mouth(
    -163,
    10,
    maw('M-17-170Q0-164 19-174Q14-155 0-155Q-12-156-17-170z', flat('M-20-176H20V-166Q0-159-20-165z', IVORY)),
  ),
)

/** The piper: ram's horns, a hand on his hip and a wicked tune. */
export const satyr: Figure = {
  death: 'topple',
  seat: 50,
  shape: group(
    goatLegs(FUR, '#4a3548'),
    joint(
      'body',
      0,
      -80,
      mirrored(joint('arm', 32, -142, rod('M32-142L64-118L42-98', 14, SKIN), fist(40, -97, 10, SKIN))),
      joint('arm', 32, -142, rod('M32-142L56-112L80-120', 14, SKIN), pipes, fist(82, -121, 11, SKIN)),
      trunk,
      head,
      tune,
    ),
  ),
}
