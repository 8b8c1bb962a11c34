import { type Request, Router } from 'express'
import { Refusal } from '#contracts/api.ts'
import type { Changed } from '#contracts/features/counters.ts'
import { recordOf } from '#contracts/readers.ts'
import type { Engines } from '../engines.ts'
import { answer } from '../http/answer.ts'
import { isLocalRequest } from '../http/local-request.ts'

const NOT_SAVED = 'The new count is shown, but could not be saved. Is the disk full?'

export function createCountersRouter({ counters }: Pick<Engines, 'counters'>): Router {
  const router = Router()

  function inJson<State>(change: (fields: Record<string, unknown>) => Changed<State>) {
    return async (body: unknown, request: Pick<Request, 'headers'>): Promise<Changed<State>> => {
      // By the header alone, so that a reset needs no body.
      const isJson = /^application\/json\s*(;|$)/i.test(request.headers['content-type'] ?? '')
      if (!isJson) throw new Refusal(415, 'JSON required')
      const changed = change(recordOf(body))
      if (!(await counters.isSaved())) throw new Refusal(507, NOT_SAVED, { state: changed.state })
      return changed
    }
  }

  const add = inJson(({ delta }) => counters.counterAdd(delta))
  const set = inJson(({ value }) => counters.counterSet(value))

  answer(router, 'GET /counter-state', counters.counterPublic)
  answer(router, 'POST /counter/add', add)
  answer(router, 'POST /counter/set', set)
  answer(router, 'POST /counter/reset', inJson(counters.counterReset))

  answer(router, 'GET /winloss-state', counters.winlossPublic)
  answer(router, 'POST /winloss/win', inJson(counters.win))
  answer(router, 'POST /winloss/loss', inJson(counters.loss))
  answer(router, 'POST /winloss/undo', inJson(counters.undo))
  answer(router, 'POST /winloss/reset', inJson(counters.winlossReset))

  answer(router, 'GET /counter/shortcuts', (_query, request) => {
    if (!isLocalRequest(request)) throw new Refusal(403, 'Localhost only')
    return { status: 'ok', shortcuts: counters.getShortcutStatus() }
  })

  return router
}
