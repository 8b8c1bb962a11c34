import { element } from '../shared/element.ts'

type Ranges = Record<string, [min: number, max: number, unit: string]>

/** Bits of decoration, each at a random place across, and with a random value for each style given. */
export function scatter(count: number, styles: Ranges): HTMLElement[] {
  const ranges: Ranges = { left: [0, 100, '%'], ...styles }
  return Array.from({ length: count }, () => {
    const bit = element('i')
    for (const [style, [min, max, unit]] of Object.entries(ranges)) {
      bit.style.setProperty(style, `${min + Math.random() * (max - min)}${unit}`)
    }
    return bit
  })
}
