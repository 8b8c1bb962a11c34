import { resolveFont } from '#contracts/fonts.ts'
import type { InteractionShowcaseOverlaySettings } from '#contracts/settings/interaction-showcase-overlay.ts'
import coin from '../shared/art/coin.svg'
import { element } from '../shared/element.ts'
import { keepJoined } from '../shared/joined-letters.ts'
import { isMotionReduced } from '../shared/overlay-motion.ts'
import { wantsDemo } from '../shared/page-mode.ts'
import { namedGift, picture, pictureOr } from '../shared/pictures.ts'
import { type Card, type CardGift, chipText } from './cards.ts'
import { drawDots, drawSparkles } from './ornaments.ts'

/** Of a card with the margin around it. */
const WIDTH = 444
const HEIGHT = 464
/** Just before the old card has faded away. */
const SWAP_AFTER_MS = 175

function giftImage(gift: CardGift, [first, ...rest]: string[]): HTMLElement {
  return first ? pictureOr('gift', first, () => giftImage(gift, rest)) : namedGift('gift', gift.name)
}

/** Draws one card at a time, inside the glow and the ring that stay. */
export function createStage(imagesOf: (gift: CardGift) => string[]) {
  const face = element('div', 'face')
  const cluster = element(
    'div',
    'cluster',
    element('div', 'glow'),
    element('div', 'ring', ...drawDots()),
    ...drawSparkles(),
    face,
  )
  cluster.hidden = true
  document.body.append(cluster)
  /** A smaller source would cut off the name or the key. A preview has a size of its own. */
  function fitSource(): void {
    const room = Math.min(innerWidth / WIDTH, innerHeight / HEIGHT)
    document.body.style.zoom = String(wantsDemo ? 1 : Math.min(1, room))
  }
  addEventListener('resize', fitSource)
  fitSource()
  let shownId = ''
  let swap: number | undefined

  function partsOf(card: Card): HTMLElement[] {
    const name = element('bdi', '', card.name)
    keepJoined(name)
    return [
      element('div', 'name', element('i', '', '✦ '), name, element('i', '', ' ✦')),
      card.gift ? giftImage(card.gift, imagesOf(card.gift)) : picture('gift', coin),
      element('div', 'key-cap', card.action.keyLabel),
      element('div', 'chip', chipText(card)),
    ]
  }

  return {
    applyStyle({ theme, position, font, showTrigger }: InteractionShowcaseOverlaySettings): void {
      Object.assign(document.body.dataset, { theme, position, showTrigger })
      cluster.style.fontFamily = resolveFont(font).cssFamily
    },

    showCard(card: Card, animate: boolean): void {
      const id = [card.source, card.id, card.timestamp].join(':')
      const slides = animate && !cluster.hidden && id !== shownId && !isMotionReduced()
      // Made now, so that the picture loads while the old card leaves.
      const parts = partsOf(card)
      function render(): void {
        shownId = id
        face.replaceChildren(...parts)
        face.className = slides ? 'face slide-in' : 'face'
      }
      clearTimeout(swap)
      cluster.hidden = false
      if (slides) {
        face.className = 'face slide-out'
        swap = window.setTimeout(render, SWAP_AFTER_MS)
      } else render()
    },

    hideCard(): void {
      clearTimeout(swap)
      cluster.hidden = true
    },
  }
}
