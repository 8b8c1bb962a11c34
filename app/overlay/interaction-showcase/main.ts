import './interaction-showcase.css'
import type { CatalogGift } from '#contracts/features/catalog.ts'
import {
  interactionShowcaseOverlayDefaults,
  normalizeInteractionShowcaseOverlay,
} from '#contracts/settings/interaction-showcase-overlay.ts'
import { streamInteractionsDefaults } from '#contracts/settings/stream-interactions.ts'
import { wantsDemo } from '../shared/page-mode.ts'
import { startOverlay } from '../shared/start-overlay.ts'
import { type Card, configuredCards, demoCard } from './cards.ts'
import { loadCatalog, resolveGiftImages } from './gifts.ts'
import { createStage } from './stage.ts'

/** Tells viewers which keys they can press: one interaction after the other, and at once the one that fires. */

document.title = 'Zintra Interaction Showcase'
document.body.classList.toggle('preview-mode', wantsDemo)

let config = interactionShowcaseOverlayDefaults
let cards: Card[] = []
let index = 0
let catalog: CatalogGift[] = []
let catalogLoad: Promise<void> | undefined
let loadedSection: string | undefined
let isDemoRunning = true
let hasPriorityCard = false
/** The next step of the rotation or the end of a priority card: never both. */
let timer: number | undefined

const stage = createStage(gift => resolveGiftImages(gift, catalog))
const isSwitchedOff = () => !wantsDemo && !config.enabled

function cancelTimer(): void {
  clearTimeout(timer)
  hasPriorityCard = false
}

function stop(): void {
  cancelTimer()
  stage.hideCard()
}

function demo(): Card | undefined {
  const [gift] = catalog
  return wantsDemo ? demoCard(gift && { id: gift.giftId, name: gift.name }) : undefined
}

function resumeRotation(animate = true): void {
  const card = cards[index] ?? demo()
  if (!card || isSwitchedOff() || (wantsDemo && !isDemoRunning)) {
    stop()
    return
  }
  cancelTimer()
  stage.showCard(card, animate)
  if (cards.length < 2) return
  timer = window.setTimeout(() => {
    index = (index + 1) % cards.length
    resumeRotation()
  }, config.rotateSeconds * 1000)
}

function showPriority(card: Card): void {
  if (isSwitchedOff()) return
  cancelTimer()
  hasPriorityCard = true
  stage.showCard(card, true)
  timer = window.setTimeout(() => resumeRotation(), config.itemTtlMs)
}

/** Cards and their pictures change together. An answer that a newer list has overtaken is dropped. */
function takeCards(next: Card[]): void {
  const load = loadCatalog(next).then(gifts => {
    if (catalogLoad !== load) return
    const currentId = cards[index]?.id
    index = Math.max(0, next.map(card => card.id).indexOf(currentId ?? ''))
    cards = next
    catalog = gifts
    if (!hasPriorityCard) resumeRotation()
  })
  catalogLoad = load
}

startOverlay({
  section: 'interactionShowcaseOverlay',
  defaults: interactionShowcaseOverlayDefaults,
  others: ['streamInteractions'],
  apply(section, { streamInteractions = streamInteractionsDefaults }) {
    config = normalizeInteractionShowcaseOverlay(section)
    stage.applyStyle(config)
    if (isSwitchedOff()) stop()

    const signature = JSON.stringify(streamInteractions)
    if (signature !== loadedSection) takeCards(configuredCards(streamInteractions))
    else if (!hasPriorityCard) resumeRotation()
    loadedSection = signature
  },
  events: { 'stream-interaction-fired': showPriority },
  messages: {
    'demo-start'() {
      if (!wantsDemo) return
      isDemoRunning = true
      resumeRotation(false)
    },
    'demo-stop'() {
      isDemoRunning = false
      stop()
    },
  },
})
