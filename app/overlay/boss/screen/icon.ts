import { element } from '../../shared/element.ts'

/** Our own drawing in place of an emoji: Windows 10 has no coin, and the stopwatch is often a bare glyph. */
export function icon(src: string, alt: string): HTMLImageElement {
  return Object.assign(element('img'), { src, alt })
}
