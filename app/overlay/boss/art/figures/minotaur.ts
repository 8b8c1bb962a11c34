/*
 * Draws the minotaur with one limb and one cuff reused for both arms; the mirrored arm alone adds
 * the axe. Trunk, arms and head follow one another inside the body joint, so the arms overlap the
 * chest and the head overlaps the shoulders. In the axe arm the fist is last, so the fingers close
 * over the shaft.
 */
import { eyes, IVORY, mouth } from '../faces.ts'
import type { Figure } from '../figure.ts'
import { fist, GOLD, goatEar, held, LEATHER, STEEL, WOOD } from '../parts.ts'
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

const HIDE = '#b05a34'
const MANE = '#6e3530'
const MUZZLE = '#f0b890'

const leg = joint(
  'leg',
  24,
  -66,
  solid('M6-76L46-78Q60-50 48-34L50-16H20L18-36Q4-50 6-76z', MANE),
  solid('M17-20H52L59 0H12z', '#4a4460', line('M35 0V-12')),
)

const trunk = group(
  solid(
    symmetric('M0-190Q56-190 70-156Q66-116 40-76L0-72'),
    HIDE,
    flat(symmetric('M0-150L46-146Q40-110 24-76L0-76'), '#d98a55'),
    pair(line('M0-126Q24-112 48-130M4-104Q14-100 22-104', 2.5)),
    line('M0-140V-90', 2.5),
  ),
  solid(symmetric('M0-78L24-78L20-36L0-26'), '#d8304a', line('M-20-44L0-34L20-44', 4, GOLD)),
  solid('M-43-88H43V-70H-43z', LEATHER),
  solid(oval(0, -79, 14, 12), GOLD),
)

/**
 * Shared by both arms, whose fists sit at (98, -76). A change to the wrist has to be matched by
 * the cuff, both fists and the axe's grip.
 */
const limb = solid(
  'M56-176C84-190 108-166 102-140Q118-118 110-88L82-84Q70-104 72-126Q50-140 56-176z',
  HIDE,
  line('M76-134Q88-130 98-138', 2.2),
)
const cuff = solid('M77-110L113-114L113-94L81-90z', GOLD)

/**
 * The path's origin is the grip. Because pair is applied before the axe is placed, it doubles the
 * blade about the shaft and not about the body.
 */
const axe = held(
  98,
  -76,
  5,
  rod('M0 50V-124', 7, WOOD),
  pair(solid('M4-104Q18-106 24-126Q52-92 24-58Q18-78 4-80z', STEEL, line('M25-120Q46-92 25-64', 6, '#fff'))),
  chip('M-7-108H7V-76H-7z', GOLD),
)

/**
 * The ring comes after the mouth because it hangs across it: the arc flags choose the longer way
 * round a radius of 11, reaching down to about y -146.7.
 */
const head = joint(
  'head',
  0,
  -160,
  pair(
    solid(
      'M26-214Q62-210 66-226Q70-240 62-260Q94-236 84-210Q72-188 28-194z',
      IVORY,
      line('M46-212L44-194M56-214L58-196', 2),
    ),
    goatEar(30, -188, HIDE),
  ),
  solid(symmetric('M0-226Q36-226 38-196Q38-172 26-152L0-150'), HIDE),
  solid('M-26-218Q-22-238-6-234L0-243L8-234Q24-238 26-218L14-216L8-206L0-214L-10-206L-14-216z', MANE),
  eyes(19, -190, 9, '#ff3b30'),
  solid(symmetric('M0-180Q30-180 32-158Q30-136 0-136'), MUZZLE, pair(flat(oval(13, -167, 5, 4), INK))),
  mouth(-148, 11, line('M-22-146Q0-156 22-146')),
  rod('M-9-164A11 11 0 1 0 9-164', 3, GOLD),
)

/** Horns as wide as its shoulders, and a double axe. */
export const minotaur: Figure = {
  death: 'slump',
  seat: 46,
  shape: group(
    pair(leg),
    joint(
      'body',
      0,
      -66,
      trunk,
      joint('arm', 66, -160, limb, cuff, fist(98, -76, 19, HIDE)),
      mirrored(joint('arm', 66, -160, limb, cuff, axe, fist(98, -76, 19, HIDE))),
      head,
    ),
  ),
}
