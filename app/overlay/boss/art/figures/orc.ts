/*
 * Builds the orc from a shared limb that two arms finish differently: one takes the cleaver, and
 * the mirrored one takes the spiked shoulder plate. The cleaver goes under its fist, whereas the
 * plate goes on top of its arm. Both arms lie over the trunk, and the head comes last in the body
 * joint.
 */
import { eyes, IVORY, maw, mouth } from '../faces.ts'
import type { Figure } from '../figure.ts'
import { fist, GOLD, held, IRON, LEATHER, STEEL, studs } from '../parts.ts'
import {
  chip,
  flat,
  group,
  INK,
  joint,
  line,
  mirrored,
  oval,
  pair,
  rod,
  solid,
  symmetric,
} from '../shapes.ts'

const SKIN = '#5fa845'
const PAINT = '#e02f44'
const HAIR = '#54407e'

const leg = joint(
  'leg',
  24,
  -62,
  solid('M4-72H48L58-30H18z', '#5b4668'),
  solid('M18-28H56Q72-14 72 0H16z', IRON),
  solid('M13-40H61L60-24L50-28L42-22L32-28L16-23z', '#e4d6bc'),
)

/**
 * The strap is a line of 15 with a leather line of 10 over it, leaving an edge of 2.5 on each
 * side. The studs are placed by hand along it: at x 10 the strap is at about y -111, which is the
 * middle stud. Moving the strap means moving all three.
 */
const trunk = group(
  solid(
    symmetric('M0-176Q52-176 62-148Q58-110 44-72L0-68'),
    SKIN,
    pair(line('M0-120Q24-106 48-124', 2.5)),
    line('M-52-164L44-82', 15),
    line('M-52-164L44-82', 10, LEATHER),
    studs(STEEL, 2.6, [-6, -125], [10, -111], [26, -97]),
  ),
  pair(solid('M22-76H48L58-46L28-42z', IRON)),
  solid('M-20-74H20L16-34L6-42L-2-30L-16-40z', PAINT),
  solid('M-47-86H47V-68H-47z', LEATHER),
  chip(symmetric('M0-91Q14-91 13-77L8-72L7-64L0-64'), IVORY),
  pair(flat(oval(5.5, -78, 3.2), INK)),
)

const limb = group(
  solid('M54-158Q92-166 96-130Q110-110 104-84L76-82Q66-100 66-120z', SKIN, line('M68-126L98-132', 5, PAINT)),
  solid('M72-108L107-110L106-88L76-86z', LEATHER, studs(STEEL, 2.6, [84, -98], [97, -99])),
)

/**
 * The spikes come first so that the iron plate hides their bases.
 */
const pauldron = group(
  chip('M56-176L62-210L76-178z', IVORY),
  chip('M78-176L104-198L96-164z', IVORY),
  solid(
    'M42-158Q50-188 80-182Q106-172 106-140Q70-138 42-158z',
    IRON,
    line('M44-160Q72-142 106-143', 8, STEEL),
  ),
)

/**
 * The fist of radius 17 sits one unit below the grip and so reaches about 16 above it, just short
 * of the guard that starts at 17.
 */
const cleaver = held(
  92,
  -74,
  7,
  rod('M0 24V-24', 8, LEATHER),
  solid(
    'M-9-22L-10-132L30-146Q36-120 33-100L22-94L32-86Q30-50 20-22z',
    STEEL,
    flat('M-12-150H3V-20H-12z', IRON),
    chip(oval(12, -124, 4.5), INK),
  ),
  chip('M-14-27H24V-17H-14z', GOLD),
)

/**
 * The red band spans y -228 to -214 and covers the place where the hair root at -220 meets the
 * skull at -218. The tusks follow the mouth, so they rise in front of the lip.
 */
const head = joint(
  'head',
  0,
  -150,
  joint('sway', 0, -222, solid('M-7-220Q-16-250 10-256Q34-258 42-228Q28-240 18-236Q8-232 7-220z', HAIR)),
  chip('M-9-228H9V-214H-9z', PAINT),
  pair(solid('M30-190L60-204Q56-176 34-168z', SKIN)),
  solid(
    symmetric('M0-218Q32-218 34-186Q44-170 40-152Q32-134 0-134'),
    SKIN,
    line('M-20-214L-15-170', 7, PAINT),
  ),
  eyes(16, -184, 8.5, '#ffb400'),
  line('M-8-169Q-4-175 0-171Q4-175 8-169', 2.6),
  mouth(
    -152,
    13,
    maw(
      'M-26-150Q-24-164 0-162Q24-164 26-150Q0-144-26-150z',
      flat('M-26-156H26V-140H-26z', IVORY),
      line('M-8-156V-146M0-156V-146M8-156V-146', 1.6),
    ),
  ),
  pair(chip('M16-148Q18-162 29-174Q33-158 28-147z', IVORY)),
)

/** A warlord in spiked iron, with tusks and a cleaver. */
export const orc: Figure = {
  death: 'slump',
  seat: 42,
  shape: group(
    pair(leg),
    joint(
      'body',
      0,
      -62,
      trunk,
      joint('arm', 60, -150, limb, cleaver, fist(92, -73, 17, SKIN)),
      mirrored(joint('arm', 60, -150, limb, fist(92, -73, 17, SKIN), pauldron)),
      head,
    ),
  ),
}
