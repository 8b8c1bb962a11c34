import { type ErrorRequestHandler, Router } from 'express'
import type { SettingsStore } from '../../core/settings/store.ts'
import type { ServerEngines } from '../engines.ts'

export interface CatalogRouteDeps extends Pick<ServerEngines, 'catalog' | 'fetchAvailableGifts'> {
  settings: Pick<SettingsStore, 'getSettings'>
  /** Milliseconds that only ever go forward. */
  now?(): number
}

/** The list rarely changes, and the platform counts our requests. */
const REFRESH_COOLDOWN_MS = 300_000

const NO_USERNAME = 'Add your TikTok username before refreshing the gift catalog.'

/** The Gift Browser shows what went wrong. */
const answerFailure: ErrorRequestHandler = (error, _request, response, _next) => {
  response.status(error.status ?? 500).json({ error: error.message })
}

export function createCatalogRouter(deps: CatalogRouteDeps): Router {
  const { catalog, settings, fetchAvailableGifts, now = () => performance.now() } = deps
  const router = Router()
  let nextRefreshAt = 0

  function recordFailure(errorMessage: string): void {
    catalog.recordRefresh({ giftCount: 0, status: 'error', errorMessage })
  }

  router.get('/catalog/tiktok-gifts', (request, response) => {
    response.json(catalog.listGifts(request.query))
  })

  router.get('/catalog/tiktok-gifts/meta', (_request, response) => {
    response.json(catalog.catalogMeta())
  })

  router.get('/catalog/tiktok-gifts/:giftId', (request, response) => {
    const gift = catalog.getGift(request.params.giftId)
    if (gift) response.json(gift)
    else response.status(404).json({ error: 'Gift not found' })
  })

  router.post('/catalog/tiktok-gifts/refresh', async (_request, response) => {
    const wait = Math.ceil((nextRefreshAt - now()) / 1000)
    if (wait > 0) {
      const error = `Catalog refresh is cooling down. Try again in ${wait} seconds.`
      response.status(429).json({ error })
      return
    }
    // Before the request, so that a second click during it is refused as well.
    nextRefreshAt = now() + REFRESH_COOLDOWN_MS

    const { tiktokUsername } = settings.getSettings()
    if (!tiktokUsername) {
      recordFailure(NO_USERNAME)
      response.status(400).json({ error: NO_USERNAME })
      return
    }
    try {
      const gifts = await fetchAvailableGifts(tiktokUsername)
      if (!Array.isArray(gifts)) throw new Error('TikTok sent no gift list.')
      const giftCount = catalog.upsertAvailableGifts(gifts)
      response.json({ status: 'ok', giftCount, meta: catalog.catalogMeta() })
    } catch (error) {
      const { message } = error as Error
      recordFailure(message)
      response.status(502).json({ error: `Could not refresh right now: ${message}` })
    }
  })

  router.use(answerFailure)
  return router
}
