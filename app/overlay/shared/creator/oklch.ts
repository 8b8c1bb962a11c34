/**
 * Designs are stored with oklch colours, which Chromium 103 doesn't know: it would drop the whole declaration, and
 * white text would lose its dark card on stream while the builder shows both.
 */

const OKLCH = /oklch\(([\d.]+) ([\d.]+) ([\d.]+)\)/g

/** The two matrices of the colour space: from its a and b to the cones, and from those to linear sRGB. */
const TO_CONES = [
  [0.3963377774, 0.2158037573],
  [-0.1055613458, -0.0638541728],
  [-0.0894841775, -1.291485548],
] as const
const TO_CHANNELS = [
  [4.0767416621, -3.3077115913, 0.2309699292],
  [-1.2684380046, 2.6097574011, -0.3413193965],
  [-0.0041960863, -0.7034186147, 1.707614701],
] as const

/** What lies outside sRGB is cut off, as a browser does. */
function toByte(linear: number): number {
  const light = Math.min(1, Math.max(0, linear))
  return Math.round(255 * (light <= 0.0031308 ? 12.92 * light : 1.055 * light ** (1 / 2.4) - 0.055))
}

function toRgb(lightness: number, chroma: number, hue: number): string {
  const angle = (hue * Math.PI) / 180
  const [a, b] = [chroma * Math.cos(angle), chroma * Math.sin(angle)]
  const cones = TO_CONES.map(([ofA, ofB]) => (lightness + ofA * a + ofB * b) ** 3)
  const channels = TO_CHANNELS.map(row =>
    row.reduce((sum: number, weight, cone) => sum + weight * cones[cone]!, 0),
  )
  return `rgb(${channels.map(toByte).join(', ')})`
}

/** A colour or a gradient, with each oklch colour of the builder's notation written as rgb. */
export function withoutOklch(css: string): string {
  return css.replace(OKLCH, (_color, lightness, chroma, hue) =>
    toRgb(Number(lightness), Number(chroma), Number(hue)),
  )
}
