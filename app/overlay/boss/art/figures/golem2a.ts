/*
 * Assembles the ice golem from angular plates and from crystals made by one small helper. The
 * helper draws a crystal at the origin and then places and turns it, so the arm and head can vary
 * length, angle and colour without new paths. Pieces are built while the module loads, so the
 * helper has to stand above the arm and head that call it.
 */
import { embers } from '../faces.ts'
import type { Figure } from '../figure.ts'
import { byMood, chip, flat, glow, group, joint, lit, moved, pair, solid, symmetric } from '../shapes.ts'

const ICE = '#8fe3ff'
const DEEP_ICE = '#4aa5ee'
const FROST = '#e6fbff'
const NIGHT = '#1d2a72'

/** A crystal that grows from the point, upwards before it is turned. */
const shard = (x: number, y: number, turn: number, length: number, color: string) =>
  moved(
    0,
    0,
    { x, y, turn },
    solid(
      `M-8 0L-13 ${-0.66 * length}L0 ${-length}L13 ${-0.66 * length}L8 0z`,
      color,
      flat(`M0 0V${-length}H-14V0z`, '#ffffff66'),
    ),
  )

const leg = joint(
  'leg',
  20,
  -76,
  solid('M6-82L32-88L42-50L18-44z', DEEP_ICE),
  solid('M28-62L48-46L58 0H10L14-42z', ICE, flat('M28-62L32 0H8V-44z', FROST)),
)

/**
 * The heart is drawn twice with the same outline, dull purple below and bright pink in the lit
 * layer, so a shape remains wherever the lit one is not shown. Change both paths together.
 */
const trunk = group(
  solid(symmetric('M0-104L26-100L32-82L0-56'), DEEP_ICE),
  solid(
    symmetric('M0-176L44-182L64-156L22-96L0-88'),
    ICE,
    pair(flat('M0-130L64-156L22-96z', DEEP_ICE), flat('M0-130L44-182L20-180z', FROST)),
  ),
  glow(0, -130, 36, '#ff6fd8'),
  chip('M0-150L14-130L0-108L-14-130z', '#7a5aa8'),
  lit(chip('M0-150L14-130L0-108L-14-130z', '#ff6fd8'), flat('M0-145L-9-130H0z', '#fff')),
)

/**
 * The crystals come before the shoulder block, which covers their blunt bases. A length of 66 puts
 * the widest point at y -43.56 and the tip at -66, before turning.
 */
const arm = joint(
  'arm',
  62,
  -160,
  shard(62, -166, 12, 66, DEEP_ICE),
  shard(74, -158, 62, 58, DEEP_ICE),
  shard(68, -162, 36, 76, FROST),
  solid('M62-150L84-154L96-112L76-108z', DEEP_ICE),
  solid(
    'M86-128L110-112L118-72L108-34L100-62L90-28L84-62L72-46L68-100z',
    ICE,
    flat('M86-128L92-70L84-40H60V-110z', FROST),
  ),
  solid('M48-166L68-182L90-166L86-142L60-138z', ICE),
)

const head = joint(
  'head',
  0,
  -168,
  pair(shard(16, -208, 26, 42, DEEP_ICE)),
  shard(0, -210, 0, 54, FROST),
  solid(
    symmetric('M0-224L24-220L34-198L24-170L0-152'),
    ICE,
    flat(symmetric('M0-198L34-212L29-184L8-180L0-185'), NIGHT),
  ),
  embers(15, -194, 7, '#ff6fd8'),
  byMood({
    calm: flat('M-13-174H13L8-167L4-172L0-164L-4-172L-8-167z', NIGHT),
    hurt: flat('M0-180L10-171L0-159L-10-171z', NIGHT),
  }),
)

/** Ice: tall, narrow in the waist, and sharp all over. */
export const golem2a: Figure = {
  death: 'crumble',
  seat: 62,
  shape: group(pair(leg), joint('body', 0, -76, trunk, pair(arm), head)),
}
