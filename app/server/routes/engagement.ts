import { Router } from 'express'
import { createSimulator } from '../../platforms/tiktok/simulated-event.ts'
import type { ServerEngines } from '../engines.ts'
import { readJsonBody } from '../http/json-body.ts'

export type EngagementRouteDeps = Pick<ServerEngines, 'engagement' | 'timer' | 'choosePath'>

const NO_TIMER = { running: false, remainingMs: 0 }

function messageOf(error: unknown): string {
  return error instanceof Error ? error.message : String(error)
}

export function createEngagementRouter(deps: EngagementRouteDeps): Router {
  const { engagement, timer, choosePath } = deps
  const simulateEvent = createSimulator(engagement)
  const router = Router()

  router.get('/engagement/state', (_request, response) => {
    response.json(engagement.getState())
  })

  router.post('/engagement/test/:type', readJsonBody, (request, response) => {
    const { type } = request.params
    try {
      const payload = engagement.testEvent(type, request.body)
      // Speech has its own rules for what it reads aloud; everything else answers to any test.
      const status = type === 'tts' && !payload ? 'ignored' : 'ok'
      response.json({ status, type, payload, state: engagement.getState() })
    } catch (error) {
      response.status(400).json({ error: messageOf(error) })
    }
  })

  router.post('/simulate/:type', readJsonBody, (request, response) => {
    const { type } = request.params
    try {
      const before = timer?.getState() ?? NO_TIMER
      const simulation = simulateEvent(type, request.body)
      const { running, remainingMs } = timer?.getState() ?? NO_TIMER
      const changedSeconds = Math.round((remainingMs - before.remainingMs) / 100) / 10
      response.json({ status: 'ok', type, ...simulation, timer: { running, changedSeconds } })
    } catch (error) {
      response.status(400).json({ error: messageOf(error) })
    }
  })

  router.post('/engagement/reset', (_request, response) => {
    engagement.reset()
    choosePath?.resetSession()
    engagement.emitState()
    engagement.refreshFollowsBaseline().catch(() => {})
    const goals = engagement
      .getState()
      .goals.map(({ type, current, target }) => `${type}:${current}/${target}`)
    console.log(`[ENGAGEMENT] Session reset — emitted ${goals.join(' ')}`)
    response.json({ status: 'ok' })
  })

  router.post('/engagement/follows-baseline/refresh', async (_request, response) => {
    const baseline = await engagement
      .refreshFollowsBaseline()
      .catch(() => engagement.setFollowsBaseline(0, { status: 'fallback' }))
    response.json({ status: 'ok', baseline, state: engagement.getState() })
  })

  return router
}
