import { Router } from 'express'
import { Refusal } from '#contracts/api.ts'
import { isBackendConfigured } from '#core/backend-fetch.ts'
import { readAccount } from '#platforms/tiktok/connection/account.ts'
import type { Engines } from '../engines.ts'
import { answer } from '../http/answer.ts'
import { isLocalRequest } from '../http/local-request.ts'

export function createDiagnosticsRouter({
  selfTest,
  settings,
}: Pick<Engines, 'selfTest' | 'settings'>): Router {
  const router = Router()

  answer(router, 'POST /diagnostics/run', async (_body, request) => {
    if (!isLocalRequest(request)) throw new Refusal(403, 'Localhost only')
    try {
      return await selfTest.run()
    } catch (error) {
      // Its message may hold a key.
      console.error(`[diagnostics] The self-test failed: ${(error as Error).name}`)
      throw new Refusal(500, 'Could not run diagnostics')
    }
  })

  answer(router, 'GET /diagnostics/setup', () => ({
    hasOwnKey: readAccount(settings.getSettings()).manualKey !== '',
    hasBackend: isBackendConfigured(),
  }))

  return router
}
