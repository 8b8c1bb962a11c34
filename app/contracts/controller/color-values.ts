import { clamp, readNumber, recordOf } from '../readers.ts'
import type { HslColor } from '../settings/controller-overlay.ts'

/** A hue or an angle, wrapped into 0 to 360. */
export function readDegrees(value: unknown, fallback: number): number {
  const rest = (readNumber(value) ?? fallback) % 360
  return rest < 0 ? rest + 360 : Math.abs(rest)
}

export const readPercent = (value: unknown, fallback: number): number => clamp(value, 0, 100, fallback)

export function readHsl(value: unknown, fallback: HslColor): HslColor {
  const { hue, saturation, lightness } = recordOf(value)
  return {
    hue: readDegrees(hue, fallback.hue),
    saturation: readPercent(saturation, fallback.saturation),
    lightness: readPercent(lightness, fallback.lightness),
  }
}
