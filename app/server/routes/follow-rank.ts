import { Router } from 'express'
import type { Engines } from '../engines.ts'
import { answer } from '../http/answer.ts'

export function createFollowRankRouter({ followReveal }: Pick<Engines, 'followReveal'>): Router {
  const router = Router()
  answer(router, 'GET /follow-rank/ranks', followReveal.getLadder)
  answer(router, 'POST /follow-rank/test', followReveal.test)
  return router
}
