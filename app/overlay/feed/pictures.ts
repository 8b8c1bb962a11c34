import { element } from '../shared/element.ts'
import { safeImgUrl } from '../shared/url-safe.ts'

/** Pictures from outside, and what stands in for those that are missing or don't load. */

const NO_AVATAR = '/shared/demo-avatar.png'

function picture(
  className: string,
  address: string,
  onBroken: (node: HTMLImageElement) => void,
): HTMLElement {
  const node = element('img', className)
  node.alt = ''
  node.src = address
  node.addEventListener('error', () => onBroken(node), { once: true })
  return node
}

export function avatar(address: string): HTMLElement {
  return picture('feed-avatar', safeImgUrl(address, NO_AVATAR), node => {
    node.src = NO_AVATAR
  })
}

export function giftPicture(address: string): HTMLElement {
  const glyph = element('span', 'feed-gift', '◆')
  const safe = safeImgUrl(address)
  return safe ? picture('feed-gift', safe, node => node.replaceWith(glyph)) : glyph
}

export function coinChip(coins: number): HTMLElement {
  return element('span', 'feed-coins', `${coins} `, element('span', 'feed-coin', '🪙'))
}
