import './screen.css'
import type { CreatorOverlay } from '../../contracts/features/creator.ts'
import { ask } from '../shared/ask.ts'
import { element } from '../shared/element.ts'
import { connect } from '../shared/socket-connect.ts'
import { createIntake } from './intake.ts'
import { createPlayer } from './player.ts'
import type { ScreenEvent } from './screen-event.ts'
import { eventToTokens, type KnownGift } from './tokens.ts'
import { keepUploads } from './uploads.ts'

/** A Screen: one browser source that plays the streamer's own alerts. It reads its designs once. */

const CATALOG_PATIENCE_MS = 2000

const slug = /([^/]+)\/view\/?$/.exec(location.pathname)?.[1] ?? ''
const stage = element('div', 'screen-stage cv-stage')
const root = element('div', '', stage)
root.id = 'screen-root'
root.ariaLive = 'polite'
document.title = 'Zintra Screen'
document.body.append(root)

const designsStartedBy = createIntake(() => performance.now())
const catalogGifts = new Map<string, Promise<KnownGift | undefined>>()
const players = new Map<CreatorOverlay, ReturnType<typeof createPlayer>>()
let overlays: CreatorOverlay[] | undefined

async function load(): Promise<void> {
  if (overlays) return
  try {
    const renderData = await ask('GET /creator/screens/:slug/render-data', { slug })
    // Another connection may have loaded meanwhile.
    if (overlays) return
    overlays = renderData.overlays
    for (const [index, overlay] of overlays.entries())
      players.set(overlay, createPlayer(stage, overlay, index))
    keepUploads(overlays).catch(error => console.warn('Pictures load with each alert:', error))
  } catch (error) {
    console.warn('The Screen stays empty until its next connection:', error)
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
  for (const overlay of designsStartedBy(overlays ?? [], event)) players.get(overlay)?.(tokensOf(event))
}

load().then(() => {
  const socket = connect({ onResync: load })
  socket.on('engagement-event', hear)
  socket.on('gift-alert', payload => hear({ type: 'gift', payload }))
  socket.on('gift-streak', payload => hear({ type: 'gift', payload }))
  socket.on('tts-message', payload => hear({ type: 'tts', payload }))
})
