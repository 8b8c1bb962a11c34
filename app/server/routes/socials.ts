import { Router } from 'express'
import { SOCIALS_MAX_ACCOUNTS } from '#contracts/settings/socials-overlay.ts'
import type { Engines } from '../engines.ts'
import { answer } from '../http/answer.ts'

export function createSocialsRouter({
  broadcast,
  settings,
}: Pick<Engines, 'broadcast' | 'settings'>): Router {
  const router = Router()

  answer(router, 'GET /socials/config', (_query, _request, response) => {
    response.set('Cache-Control', 'no-store')
    return { socialsOverlay: settings.getSettings().socialsOverlay, accountLimit: SOCIALS_MAX_ACCOUNTS }
  })

  answer(router, 'POST /socials/test', () => {
    if (!settings.getSettings().socialsOverlay.enabled) return { status: 'ignored', reason: 'disabled' }
    broadcast('socials-test', { timestamp: Date.now() })
    return { status: 'ok' }
  })

  return router
}
