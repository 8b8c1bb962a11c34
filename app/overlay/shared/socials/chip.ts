import type { SocialAccount } from '#contracts/settings/socials-overlay.ts'
import type { SocialsLook } from '#contracts/socials/look.ts'
import { caption, display, platformOf } from '#contracts/socials/platforms.ts'
import { element } from '../element.ts'
import { keepJoined } from '../joined-letters.ts'

const SVG = 'http://www.w3.org/2000/svg'

export interface Chip {
  tile: HTMLElement
  text: HTMLElement
}

function glyph(drawing: string): SVGElement {
  const svg = document.createElementNS(SVG, 'svg')
  svg.setAttribute('viewBox', '0 0 24 24')
  svg.setAttribute('aria-hidden', 'true')
  svg.appendChild(document.createElementNS(SVG, 'path')).setAttribute('d', drawing)
  return svg
}

/** The two halves of an account, which must be of a known platform. Each layout puts them together its own way. */
export function chipFor({ platform, handle, label }: SocialAccount, look: SocialsLook): Chip {
  const { tile: fill, fg, path, keepsCase } = platformOf(platform)!
  const above = caption(platform, label, look.labelStyle)
  const tile = element('div', 'tile', glyph(path))
  const shown = element('div', keepsCase ? 'hdl as-typed' : 'hdl', display(platform, handle))
  shown.dir = 'auto'
  const text = element('div', 'txt', shown)
  if (above) {
    const cap = element('div', 'cap', above)
    cap.dir = 'auto'
    keepJoined(cap)
    text.prepend(cap)
  }
  for (const half of [tile, text]) {
    half.style.setProperty('--tile', fill)
    half.style.setProperty('--fg', fg)
  }
  return { tile, text }
}
