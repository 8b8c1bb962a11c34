import './new-stickers.css'
import type { CustomizeId } from '#contracts/customize-windows.ts'
import { cardId, simulateButtonId } from './cards/card.ts'
import type { PanelId, ToolName } from './navigation.ts'
import { recall, remember } from './remembered.ts'

/** A feature of the latest releases. What leads to it wears a sticker until the streamer has looked there once. */
type Novelty = { id: string } & (
  | { panel: PanelId }
  | { tool: ToolName }
  /** Beside its name. A click anywhere on the card is a look. */
  | { card: CustomizeId; chip: Chip }
  | { simulate: CustomizeId }
)

/** On the shelf of the Overlays panel. It leads to the card, and to what has this id on it. */
interface Chip {
  text: string
  focus?: string
}

/** In the order of the shelf. */
const NOVELTIES: readonly Novelty[] = [
  { id: 'socials-stream-tools-nav', panel: 'chattools' },
  { id: 'socials-tab', tool: 'socials' },
  { id: 'socials-overlays-nav', panel: 'overlays' },
  {
    id: 'socials-overlay-card',
    card: 'socials',
    chip: { text: 'Socials', focus: 'ov-socials-stream-tools-btn' },
  },
  { id: 'counter-card', card: 'counter', chip: { text: 'Counter' } },
  { id: 'win-loss-card', card: 'win-loss', chip: { text: 'Win/Loss' } },
  { id: 'timer-card', card: 'timer', chip: { text: 'Timer' } },
  { id: 'rank-card', card: 'streamer', chip: { text: 'Rank Card' } },
  { id: 'simulate-event', simulate: 'timer' },
  { id: 'stats-nav', panel: 'analytics' },
]

const SEEN = 'zintra.newStickers.seen'
const BUBBLES = 8
/** A pop whose end the browser never reports must not leave its sticker behind. */
const POP_AT_MOST_MS = 1200

function readSeen(): Set<string> {
  try {
    const stored: unknown = JSON.parse(recall(SEEN) ?? '[]')
    return new Set(Array.isArray(stored) ? stored.filter(id => typeof id === 'string') : [])
  } catch {
    return new Set()
  }
}

const prefersLessMotion = () => matchMedia('(prefers-reduced-motion: reduce)').matches

function popAway(node: HTMLElement): void {
  node.classList.add('popping')
  node.addEventListener('animationend', event => event.target === node && node.remove())
  setTimeout(() => node.remove(), prefersLessMotion() ? 0 : POP_AT_MOST_MS)
}

const find = (selector: string) => document.querySelector<HTMLElement>(selector)

/** What carries the sticker. */
function findTarget(novelty: Novelty): HTMLElement | null {
  if ('panel' in novelty) return find(`[data-panel=${novelty.panel}]`)
  if ('tool' in novelty) return find(`[data-stream-tools-tab=${novelty.tool}]`)
  if ('simulate' in novelty) return document.getElementById(simulateButtonId(novelty.simulate))
  return find(`#${cardId(novelty.card)} h2`)
}

const isCurrent = (target: Element) =>
  target.classList.contains('active') || target.getAttribute('aria-selected') === 'true'

function hangSticker(novelty: Novelty, onSeen: () => void): void {
  const target = findTarget(novelty)
  if (!target || target.querySelector('.new-sticker')) return
  const dismiss = ('card' in novelty && document.getElementById(cardId(novelty.card))) || target

  const sticker = document.createElement('span')
  sticker.className = 'new-sticker'
  sticker.ariaHidden = 'true'
  sticker.textContent = 'NEW!'
  for (let index = 0; index < BUBBLES; index++) {
    const bubble = document.createElement('i')
    bubble.style.rotate = `${(index * 360) / BUBBLES}deg`
    sticker.append(bubble)
  }
  target.append(sticker)

  let wasCurrent = isCurrent(target)
  const watcher = new MutationObserver(() => {
    const current = isCurrent(target)
    if (current && !wasCurrent) see()
    wasCurrent = current
  })
  function see(): void {
    watcher.disconnect()
    dismiss.removeEventListener('click', see)
    popAway(sticker)
    onSeen()
  }
  watcher.observe(target, { attributes: true, attributeFilter: ['class', 'aria-selected'] })
  dismiss.addEventListener('click', see)
}

function buildShelf(novelties: readonly Novelty[]): Map<string, HTMLElement> {
  const chips = new Map<string, HTMLElement>()
  const cards = novelties.filter(novelty => 'card' in novelty)
  const head = find('#panel-overlays .panel-head')
  if (!head || cards.length === 0) return chips
  const shelf = document.createElement('div')
  shelf.className = 'new-shelf'
  shelf.role = 'group'
  shelf.ariaLabel = 'New in Zintra'
  const tag = document.createElement('b')
  tag.textContent = 'NEW!'
  shelf.append(tag, 'Fresh in Zintra. Tap a bubble to jump to it.')
  for (const [index, { id, card, chip }] of cards.entries()) {
    const button = document.createElement('button')
    button.type = 'button'
    button.className = 'button'
    button.textContent = chip.text
    button.style.animationDelay = `${index * 0.35}s`
    button.addEventListener('click', () => {
      const behavior = prefersLessMotion() ? 'instant' : 'smooth'
      const place = document.getElementById(cardId(card))
      if (!place) return
      place.scrollIntoView({ behavior, block: 'start' })
      // A card takes the focus only from here: Tab then goes on to what is on it.
      place.tabIndex = -1
      const target = chip.focus ? document.getElementById(chip.focus) : place
      target?.focus({ preventScroll: true })
    })
    shelf.append(button)
    chips.set(id, button)
  }
  head.after(shelf)
  return chips
}

/** Called once the page is drawn. */
export function hangNewStickers(): void {
  const seen = readSeen()
  const unseen = NOVELTIES.filter(({ id }) => !seen.has(id))
  const chips = buildShelf(unseen)
  for (const novelty of unseen) {
    const { id } = novelty
    hangSticker(novelty, () => {
      seen.add(id)
      remember(SEEN, JSON.stringify([...seen]))
      const chip = chips.get(id)
      chips.delete(id)
      if (chip) popAway(chips.size > 0 ? chip : chip.parentElement!)
    })
  }
}
