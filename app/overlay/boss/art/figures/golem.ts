/*
 * Stacks separate boulders into a golem, leaving darker stones visible between the pale ones as
 * its joints. One leg and one arm are drawn on the positive x side and paired for the other.
 * Inside the body joint the trunk comes first, then the arms over its shoulders, then the head in
 * front of both.
 */
import { embers, rune } from '../faces.ts'
import type { Figure } from '../figure.ts'
import { byMood, chip, flat, glow, group, INK, joint, line, oval, pair, solid, symmetric } from '../shapes.ts'

const STONE = '#9aa3b8'
const DARK_STONE = '#737c98'
const MOSS = '#7cc243'
const LIGHT = '#3df0ff'

const leg = joint(
  'leg',
  32,
  -56,
  solid('M14-64L52-66L56-26L16-24z', DARK_STONE),
  solid('M10 0L12-26L26-35L54-33L68-14L67 0z', STONE, line('M34 0V-11M51 0L50-12')),
)

/**
 * The dark link goes first and shows only between the shoulder's lower edge at y -132 and the
 * forearm's top at -116. The moss is cut wider than its boulder, x 40 to 130 against 52 to 122,
 * and counts on solid to trim it.
 */
const arm = joint(
  'arm',
  76,
  -160,
  solid('M70-150L106-152L112-98L78-96z', DARK_STONE),
  solid(
    'M74-108L108-116L128-92L130-52L114-32L78-32L64-54z',
    STONE,
    line('M84-33L82-54M100-33V-56M116-36L117-56M66-66L80-70'),
    rune('M92-98L106-90L94-78', 3.5, LIGHT),
  ),
  solid(
    'M52-178L72-202L104-198L122-170L114-140L80-132L56-148z',
    STONE,
    flat('M40-210H130V-176Q118-164 110-178Q102-160 92-177Q80-168 74-180Q60-170 50-178z', MOSS),
    line('M114-148L100-152L96-144', 2.5),
  ),
)

/**
 * The sprout sways about the foot of its stem, which sits at the crown's edge.
 */
const head = joint(
  'head',
  0,
  -160,
  solid(
    symmetric('M0-232L28-228L42-208L42-166L26-150L0-148'),
    STONE,
    flat('M-50-240H50V-218Q34-208 26-220Q14-210 6-221Q-6-204-16-219Q-32-208-50-214z', MOSS),
    flat(symmetric('M0-194L36-206L35-184L10-180L0-184'), INK),
  ),
  embers(19, -192, 9, LIGHT),
  byMood({
    calm: line('M-22-162L-14-169H-4L0-165L5-169H14L22-162', 4),
    hurt: flat('M-18-157L-12-174H12L18-157z', INK),
  }),
  joint('sway', 12, -229, line('M12-229Q12-238 16-243'), chip('M16-241Q16-256 33-253Q31-238 16-241z', MOSS)),
)

/**
 * The lower edge at y -44 matches the seat of 44, so the sunken trunk ends exactly at ground
 * level.
 */
const trunk = group(
  solid(symmetric('M0-96L44-96L48-60L22-44L0-44'), DARK_STONE, line('M-14-78L-8-62L-16-48', 2.5)),
  solid(
    symmetric('M0-188L54-184L76-152L64-102L34-76L0-72'),
    STONE,
    pair(line('M70-132L48-122L42-100L50-88', 2.5), flat(oval(52, -146, 4, 3), DARK_STONE)),
    glow(0, -114, 44, LIGHT),
    rune('M0-136L20-115L0-94L-20-115zM0-119V-111', 5, LIGHT),
  ),
)

/** A mossy heap of boulders, all shoulders and fists. */
export const golem: Figure = {
  death: 'crumble',
  seat: 44,
  shape: group(pair(leg), joint('body', 0, -56, trunk, pair(arm), head)),
}
