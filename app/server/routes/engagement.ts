import { Router } from 'express'
import { Refusal } from '#contracts/api.ts'
import { recordOf } from '#contracts/readers.ts'
import { messageOf } from '#core/message-of.ts'
import type { Engines } from '../engines.ts'
import { answer } from '../http/answer.ts'

export type EngagementRouteDeps = Pick<
  Engines,
  'engagement' | 'interactions' | 'resetSession' | 'routing' | 'timer' | 'voices'
>

export function createEngagementRouter(deps: EngagementRouteDeps): Router {
  const { engagement, interactions, resetSession, routing, timer, voices } = deps
  const router = Router()

  answer(router, 'GET /engagement/state', () => engagement.getState())

  answer(router, 'POST /engagement/test/:type', (body, request) => {
    const { type } = request.params
    try {
      const payload = engagement.testEvent(type, recordOf(body))
      // Speech has its own rules for what it reads aloud; everything else answers to any test.
      const status = type === 'tts' && !payload ? 'ignored' : 'ok'
      const problem = payload && 'voice' in payload ? voices.findProblem(payload.voice) : undefined
      return { status, type, payload, problem, state: engagement.getState() }
    } catch (error) {
      throw new Refusal(400, messageOf(error))
    }
  })

  answer(router, 'POST /simulate/:type', (body, request) => {
    const { type } = request.params
    try {
      const before = timer.getState()
      const shownBefore = interactions.getShownCount()
      const simulation = routing.simulateEvent(type, recordOf(body))
      const { running, remainingMs } = timer.getState()
      const changedSeconds = Math.round((remainingMs - before.remainingMs) / 100) / 10
      const showcased = interactions.getShownCount() - shownBefore
      return { status: 'ok', type, ...simulation, timer: { running, changedSeconds }, showcased }
    } catch (error) {
      throw new Refusal(400, messageOf(error))
    }
  })

  answer(router, 'POST /engagement/reset', () => {
    resetSession()
    const goals = engagement
      .getState()
      .goals.map(({ type, current, target }) => `${type}:${current}/${target}`)
    console.log(`[ENGAGEMENT] Session reset — emitted ${goals.join(' ')}`)
    return { status: 'ok' }
  })

  answer(router, 'POST /engagement/follows-baseline/refresh', async () => {
    const baseline = await engagement
      .refreshFollowsBaseline()
      .catch(() => engagement.setFollowsBaseline(0, { status: 'fallback' }))
    return { status: 'ok', baseline, state: engagement.getState() }
  })

  return router
}
