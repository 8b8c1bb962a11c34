/*
 * Turns a family's paths, a colour and a place in a ladder into the text of one SVG emblem. Small
 * helpers wrap path data into markup, and drawEmblem stacks the results from back to front,
 * leaving out the layers that a rank hasn't earned. Everything is drawn around the origin, which
 * is why mirroring is a plain sign change and the viewBox is centred on zero.
 */
import { channelsOf } from '#overlay/shared/color-channels.ts'
import { type Family, star } from './families.ts'

const NIGHT = '#140b24'
const WHITE = '#ffffff'
const MOST_PLUMES = 5

/**
 * A share of 0 keeps the colour and 1 gives the other. White mixed 0.35 towards NIGHT has a red of
 * 255 + (20 - 255) * 0.35 = 172.75, rounded to 173 and written ad.
 */
function mix(color: string, other: string, share: number): string {
  const target = channelsOf(other)!
  const channels = channelsOf(color)!.map((value, index) =>
    Math.round(value + (target[index]! - value) * share),
  )
  // Padding keeps small channels at two digits; without it a 5 would shorten the colour and make
  // it invalid.
  return `#${channels.map(value => value.toString(16).padStart(2, '0')).join('')}`
}

const path = (d: string, attributes: string) => `<path d="${d}" ${attributes}/>`
/**
 * With the stroke painted first, the fill hides its inner half, so 3 of the 6 units show and the
 * shape keeps its full size.
 */
const outlined = (d: string, fill: string) =>
  path(d, `fill="${fill}" stroke="${NIGHT}" stroke-width="6" paint-order="stroke"`)
const placed = (transform: string, ...shapes: string[]) =>
  `<g transform="${transform}">${shapes.join('')}</g>`
const mirrored = (shapes: string) => shapes + placed('scale(-1 1)', shapes)

/**
 * Spaces the stops evenly, at 0.00, 0.33, 0.67 and 1.00 for four colours. It needs at least two,
 * as one would divide zero by zero.
 */
function gradient(id: string, ...colors: string[]): string {
  const stops = colors.map(
    (color, index) => `<stop offset="${(index / (colors.length - 1)).toFixed(2)}" stop-color="${color}"/>`,
  )
  return `<linearGradient id="${id}" x2=".35" y2="1">${stops.join('')}</linearGradient>`
}

function plumes({ plume, vein, sweep: [first, last] }: Family, count: number, height: number, shade: string) {
  // The step comes from a full set, so fewer plumes keep the same spacing and are centred in the
  // sweep. For a sweep of 20 to 100 the step is 20, and three plumes stand at 40, 60 and 80.
  const step = (last - first) / (MOST_PLUMES - 1)
  // Few of them spread like wings; from the lowest place they would droop.
  const start = first + (step * (MOST_PLUMES - count)) / 2
  const side = Array.from({ length: count }, (_, index) => {
    // Later plumes are slightly larger, and all grow with the rank; the last one at the top of the
    // ladder reaches exactly 1.
    const size = 0.8 + 0.12 * height + (0.08 * (index + 1)) / count
    const turn = `rotate(${Math.round(start + step * index)}) scale(${size.toFixed(2)})`
    return placed(turn, outlined(plume, 'url(#plume)'), path(vein, `fill="${shade}"`))
  })
  return mirrored(side.join(''))
}

const CROWN = 'M-19 8L-25-16L-11-6L0-24L11-6L25-16L19 8Z'
const JEWEL = 'M0-14L11 0L0 12L-11 0Z'
const RIBBON = 'M4 30L28 26L36 78L22 70L12 84Z'
const SPARKLES = ['translate(76 -76)', 'translate(50 -88) scale(.55)', 'translate(66 80) scale(.7)']

/** The rank at `index` of a ladder of `count`: each wears something that the one below it doesn't. */
export function drawEmblem(family: Family, color: string, index: number, count: number): string {
  // Runs from 0 to 1, so a ladder needs at least two ranks. In one of eight, ribbons start at
  // index 4, since 4 / 7 is above 0.45 and 3 / 7 isn't.
  const height = index / (count - 1)
  const fromTop = count - 1 - index
  const light = mix(color, WHITE, 0.65)
  const shade = mix(color, NIGHT, 0.35)
  const plumeColors = fromTop === 0 ? [WHITE, light, color, shade] : [light, color, shade]
  const layers = [
    fromTop === 0 &&
      `<radialGradient id="halo"><stop offset=".5" stop-color="${color}"/><stop offset="1" stop-color="${color}" stop-opacity="0"/></radialGradient><circle r="102" fill="url(#halo)"/>`,
    height >= 0.45 && mirrored(outlined(RIBBON, shade)),
    plumes(family, Math.min(index, MOST_PLUMES), height, shade),
    outlined(family.body, 'url(#metal)'),
    placed('scale(.76)', path(family.body, `fill="url(#plate)" stroke="${light}" stroke-width="2"`)),
    path(family.sign, `fill="${light}" fill-rule="evenodd"`),
    path(family.shade, `fill="${mix(color, NIGHT, 0.12)}"`),
    fromTop <= 1 &&
      placed(
        `translate(0 -60) scale(${fromTop ? 0.85 : 1.2})`,
        outlined(CROWN, fromTop ? 'url(#metal)' : 'url(#gold)'),
      ),
    fromTop === 2 && placed('translate(0 -62)', outlined(JEWEL, 'url(#metal)')),
    fromTop <= 3 && index > 2 && placed('translate(0 54) scale(.85)', outlined(JEWEL, light)),
    fromTop === 0 &&
      mirrored(SPARKLES.map(at => placed(at, path(star(4, 12, 3), `fill="${WHITE}"`))).join('')),
  ]
  // A bare badge comes closer, or it would be lost in the room that the plumes of the others take.
  const reach = Math.min(102, 86 + 8 * index)
  // Half the viewBox: 86, then 94, then 102 from index 2 on, which just holds the halo's radius.
  return [
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="${-reach} ${-reach} ${2 * reach} ${2 * reach}" width="256" height="256" stroke-linejoin="round">`,
    gradient('metal', light, color, shade),
    gradient('gold', '#fff6c9', '#ffc83d', '#e08a1e'),
    gradient('plume', ...plumeColors),
    gradient('plate', mix(color, NIGHT, 0.85), mix(color, NIGHT, 0.55)),
    ...layers.filter(Boolean),
    '</svg>\n',
  ].join('\n')
}
