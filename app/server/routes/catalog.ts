import { type ErrorRequestHandler, Router } from 'express'
import { Refusal } from '#contracts/api.ts'
import type { SettingsStore } from '#core/settings/store.ts'
import { readAccount } from '#platforms/tiktok/connection/account.ts'
import type { Engines } from '../engines.ts'
import { answer } from '../http/answer.ts'

export interface CatalogRouteDeps extends Pick<Engines, 'catalog' | 'fetchAvailableGifts'> {
  settings: Pick<SettingsStore, 'getSettings'>
  /** Milliseconds that only ever go forward. */
  monotonicNow?(): number
}

/** The list rarely changes, and the platform counts our requests. */
const REFRESH_COOLDOWN_MS = 300_000

const NO_USERNAME = 'Add your TikTok username before refreshing the gift catalog.'

/** The Gift Browser shows what went wrong. */
const answerFailure: ErrorRequestHandler = (error, _request, response, _next) => {
  response.status(error.status ?? 500).json({ error: error.message })
}

export function createCatalogRouter(deps: CatalogRouteDeps): Router {
  const { catalog, settings, fetchAvailableGifts, monotonicNow = () => performance.now() } = deps
  const router = Router()
  let nextRefreshAt = 0

  function recordFailure(errorMessage: string): void {
    catalog.recordRefresh({ giftCount: 0, status: 'error', errorMessage })
  }

  answer(router, 'GET /catalog/tiktok-gifts', query => catalog.listGifts(query))

  answer(router, 'GET /catalog/tiktok-gifts/meta', () => catalog.catalogMeta())

  answer(router, 'GET /catalog/tiktok-gifts/:giftId', (_query, { params }) => {
    const gift = catalog.getGift(params.giftId)
    if (!gift) throw new Refusal(404, 'Gift not found')
    return gift
  })

  answer(router, 'POST /catalog/tiktok-gifts/refresh', async () => {
    const wait = Math.ceil((nextRefreshAt - monotonicNow()) / 1000)
    if (wait > 0) throw new Refusal(429, `Catalog refresh is cooling down. Try again in ${wait} seconds.`)
    const stored = settings.getSettings()
    const { tiktokUsername } = stored
    if (!tiktokUsername) {
      recordFailure(NO_USERNAME)
      throw new Refusal(400, NO_USERNAME)
    }
    // Before the request, so that a second click during it is refused as well.
    nextRefreshAt = monotonicNow() + REFRESH_COOLDOWN_MS
    try {
      const gifts = await fetchAvailableGifts(tiktokUsername)
      if (!Array.isArray(gifts)) throw new Error('TikTok sent no gift list.')
      const giftCount = catalog.upsertAvailableGifts(gifts)
      return { status: 'ok', giftCount, meta: catalog.catalogMeta() }
    } catch (error) {
      const { message } = error as Error
      const { manualKey, session } = readAccount(stored)
      // Whoever signs in now, as the message asks them to, has nothing to wait for.
      if (!manualKey && !session) nextRefreshAt = 0
      recordFailure(message)
      throw new Refusal(502, `Could not refresh right now: ${message}`)
    }
  })

  router.use(answerFailure)
  return router
}
