import type { GiftInfo } from '#contracts/engagement.ts'
import './gift-name.css'
import { element } from './element.ts'
import { drawnGift, giftStandIn } from './gift-stand-in.ts'
import { safeImgUrl } from './url-safe.ts'

/** Pictures from outside, and what stands in for those that are missing or don't load. */

const NO_AVATAR = '/shared/demo-avatar.png'
export const COIN = '/images/tiktok-coin.png'

export function picture(className: string, address: string): HTMLImageElement {
  const node = element('img', className)
  node.alt = ''
  node.referrerPolicy = 'no-referrer'
  node.src = address
  return node
}

/** The stand-in is made only when it is needed. */
export function pictureOr(className: string, address: unknown, standIn: () => HTMLElement): HTMLElement {
  const safe = safeImgUrl(address)
  if (!safe) return standIn()
  const node = picture(className, safe)
  node.addEventListener('error', () => node.replaceWith(standIn()), { once: true })
  return node
}

export function avatarPicture(className: string, address: unknown): HTMLElement {
  return pictureOr(className, address, () => picture(className, NO_AVATAR))
}

export function giftPicture(className: string, gift: Pick<GiftInfo, 'name' | 'imageUrl'>): HTMLElement {
  return pictureOr(className, gift.imageUrl, () => {
    const glyph = element('span', className, '◆')
    glyph.style.content = `url("${giftStandIn(gift.name)}")`
    return glyph
  })
}

/** For a gift that stands alone: viewers can't tell from a wrapped present what to send, so it carries the name. */
export function namedGift(className: string, name: string): HTMLElement {
  const standIn = picture('', giftStandIn(name))
  return element('div', className, standIn, ...(drawnGift(name) ? [] : [element('span', 'gift-name', name)]))
}
