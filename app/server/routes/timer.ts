import { Router } from 'express'
import { Refusal } from '#contracts/api.ts'
import { MAX_START_SECONDS, SIMULATE_TYPES } from '#contracts/features/timer.ts'
import { clamp, clampFloor, recordOf, textOf } from '#contracts/readers.ts'
import type { Engines } from '../engines.ts'
import { answer } from '../http/answer.ts'
import { localOnly } from '../http/refusals.ts'

export function createTimerRouter({ timer }: Pick<Engines, 'timer'>): Router {
  const router = Router()

  answer(router, 'GET /timer-status', () => timer.getState())
  router.use('/timer/shortcuts', localOnly)
  answer(router, 'GET /timer/shortcuts', () => ({ status: 'ok', shortcuts: timer.getShortcutStatus() }))

  for (const control of ['start', 'pause', 'reset', 'restart'] as const) {
    answer(router, `POST /timer/${control}`, () => ({ status: 'ok', state: timer[control]() }))
  }

  answer(router, 'POST /timer/add', body => {
    const seconds = clamp(recordOf(body).seconds, -MAX_START_SECONDS, MAX_START_SECONDS, 0)
    return { status: 'ok', state: timer.addTime(seconds) }
  })

  answer(router, 'POST /timer/set-start', body => {
    const seconds = clampFloor(recordOf(body).seconds, 0, MAX_START_SECONDS)
    return { status: 'ok', state: timer.setStart(seconds) }
  })

  answer(router, 'POST /timer/simulate', body => {
    const fields = recordOf(body)
    const type = SIMULATE_TYPES.find(known => known === fields.type)
    if (!type) throw new Refusal(400, 'Unknown event', { status: 'error' })
    const outcome = timer.simulate({
      type,
      giftId: textOf(fields.giftId).slice(0, 64),
      coins: clamp(fields.coins, 0, 1_000_000),
      repeatCount: clampFloor(fields.repeatCount, 1, 10_000),
    })
    return { status: 'ok', ...outcome }
  })

  return router
}
