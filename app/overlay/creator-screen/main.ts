import './screen.css'
import { Refusal } from '#contracts/api.ts'
import type { CreatorOverlay } from '#contracts/features/creator.ts'
import { ask } from '../shared/ask.ts'
import { element } from '../shared/element.ts'
import { fetchFont } from '../shared/fetch-font.ts'
import { connect } from '../shared/socket-connect.ts'
import { type Design, readDesign } from './design.ts'
import { createIntake } from './intake.ts'
import { createPlayer, type Player } from './player.ts'
import type { ScreenEvent } from './screen-event.ts'
import { eventToTokens, type KnownGift } from './tokens.ts'
import { keepUploads } from './uploads.ts'

/** A Screen: one browser source that plays the streamer's own alerts. */

const CATALOG_PATIENCE_MS = 2000

const slug = /([^/]+)\/view\/?$/.exec(location.pathname)?.[1] ?? ''
const stage = element('div', 'screen-stage cv-stage')
const root = element('div', '', stage)
root.id = 'screen-root'
root.ariaLive = 'polite'
document.title = 'Zintra Screen'
document.body.append(root)

const intake = createIntake(() => performance.now())
const catalogGifts = new Map<string, Promise<KnownGift | undefined>>()
let designs: Array<Design & { player: Player }> = []
let lastQuestion = 0

function show(overlays: CreatorOverlay[]): void {
  const earlier = new Map(designs.map(({ id, player }) => [id, player]))
  designs = overlays.map((overlay, index) => {
    const player = earlier.get(overlay.id) ?? createPlayer(stage)
    earlier.delete(overlay.id)
    player.take(overlay, index)
    return { ...readDesign(overlay), player }
  })
  for (const player of earlier.values()) player.retire()
  for (const layer of overlays.flatMap(({ layers }) => layers)) if (layer?.text) fetchFont(layer.text.font)
  keepUploads(overlays).catch(error => console.warn('Pictures load with each alert:', error))
}

/** With each connection and after each change in the builder. Without an answer the Screen goes on as it was. */
async function load(): Promise<void> {
  const question = ++lastQuestion
  try {
    const { overlays } = await ask('GET /creator/screens/:slug/render-data', { slug })
    if (question === lastQuestion) show(overlays)
  } catch (error) {
    // The application says so in words. Whoever stands in for it while it is closed knows of no Screen at all.
    const isDeleted = error instanceof Refusal && error.status === 404 && error.message !== ''
    if (isDeleted && question === lastQuestion) show([])
    console.warn('The Screen could not be read:', error)
  }
}

/** Asked once a gift. Where the catalog has nothing to say, the event's own name and picture do. */
function lookUpGift(giftId: string): Promise<KnownGift | undefined> | undefined {
  if (!catalogGifts.has(giftId)) {
    const abort = new AbortController()
    setTimeout(() => abort.abort(), CATALOG_PATIENCE_MS)
    const asked = ask('GET /catalog/tiktok-gifts/:giftId', { giftId }, undefined, { signal: abort.signal })
    catalogGifts.set(
      giftId,
      asked.catch(() => undefined),
    )
  }
  return catalogGifts.get(giftId)
}

async function tokensOf(event: ScreenEvent) {
  const giftId = event.payload.gift?.id
  return eventToTokens(event, giftId ? await lookUpGift(giftId) : undefined)
}

function hear(event: ScreenEvent): void {
  intake.hear(event, designs, ({ player }) => player.play(tokensOf(event)))
}

void load().then(() => {
  const socket = connect({ onResync: load })
  socket.on('creator-change', load)
  socket.on('engagement-state', ({ startedAt }) => intake.enterSession(startedAt))
  socket.on('engagement-event', hear)
  socket.on('gift-alert', payload => hear({ type: 'gift', payload }))
  socket.on('gift-streak', payload => hear({ type: 'gift', payload }))
  socket.on('tts-message', payload => hear({ type: 'tts', payload }))
})
