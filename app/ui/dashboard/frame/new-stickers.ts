import './new-stickers.css'
import { recall, remember } from './remembered.ts'

/** Marks features of the latest releases until the streamer has looked at each of them once. */
interface StickerEntry {
  id: string
  /** Carries the sticker. */
  target: string
  /** A click here is a look as well; the target itself unless given. */
  dismiss?: string
  /** Its chip on the shelf of the Overlays panel, which leads to the card. */
  chip?: { text: string; card: string; focus?: string }
}

/** A sticker beside the name of an overlay's card, and a chip that leads there. */
const onCard = (id: string, card: string, text: string, focus?: string): StickerEntry => ({
  id,
  target: `${card} h2`,
  dismiss: card,
  chip: { text, card, focus },
})

const ENTRIES: StickerEntry[] = [
  { id: 'socials-stream-tools-nav', target: '[data-panel=chattools]' },
  { id: 'socials-tab', target: '[data-stream-tools-tab=socials]' },
  { id: 'socials-overlays-nav', target: '[data-panel=overlays]' },
  onCard('socials-overlay-card', '#ov-socials-card', 'Socials', '#ov-socials-stream-tools-btn'),
  onCard('counter-card', '#ov-counter-card', 'Counter'),
  onCard('win-loss-card', '#ov-win-loss-card', 'Win/Loss'),
  onCard('timer-card', '#ov-timer-card', 'Timer'),
  onCard('rank-card', '#ov-streamer-card', 'Rank Card'),
  { id: 'simulate-event', target: '#ov-timer-sim-btn' },
  { id: 'stats-nav', target: '[data-panel=analytics]' },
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
const isCurrent = (target: Element) =>
  target.classList.contains('active') || target.getAttribute('aria-selected') === 'true'

function hangSticker(entry: StickerEntry, onSeen: () => void): void {
  const target = find(entry.target)
  const dismiss = entry.dismiss ? find(entry.dismiss) : target
  if (!target || !dismiss || target.querySelector('.new-sticker')) return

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
    dismiss?.removeEventListener('click', see)
    popAway(sticker)
    onSeen()
  }
  watcher.observe(target, { attributes: true, attributeFilter: ['class', 'aria-selected'] })
  dismiss.addEventListener('click', see)
}

function buildShelf(entries: StickerEntry[]): Map<string, HTMLElement> {
  const chips = new Map<string, HTMLElement>()
  const head = find('#panel-overlays .panel-head')
  if (!head || entries.length === 0) return chips
  const shelf = document.createElement('div')
  shelf.className = 'new-shelf'
  shelf.role = 'group'
  shelf.ariaLabel = 'New in Zintra'
  const tag = document.createElement('b')
  tag.textContent = 'NEW!'
  shelf.append(tag, 'Fresh in Zintra. Tap a bubble to jump to it.')
  for (const [index, { id, chip }] of entries.entries()) {
    const button = document.createElement('button')
    button.type = 'button'
    button.className = 'button'
    button.textContent = chip!.text
    button.style.animationDelay = `${index * 0.35}s`
    button.addEventListener('click', () => {
      const behavior = prefersLessMotion() ? 'instant' : 'smooth'
      find(chip!.card)?.scrollIntoView({ behavior, block: 'start' })
      if (chip!.focus) find(chip!.focus)?.focus({ preventScroll: true })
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
  const unseen = ENTRIES.filter(entry => !seen.has(entry.id))
  const chips = buildShelf(unseen.filter(({ chip }) => chip))
  for (const entry of unseen) {
    hangSticker(entry, () => {
      seen.add(entry.id)
      remember(SEEN, JSON.stringify([...seen]))
      const chip = chips.get(entry.id)
      chips.delete(entry.id)
      if (chip) popAway(chips.size > 0 ? chip : chip.parentElement!)
    })
  }
}
