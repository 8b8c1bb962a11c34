import { Router } from 'express'
import type { Engines } from '../../engines.ts'
import { answerRefusal, localOnly } from '../../http/refusals.ts'
import { addItemRoutes } from './items.ts'
import { addMediaRoutes } from './media.ts'
import { addScreenPageRoutes, addScreenRoutes } from './screens.ts'

export function createCreatorRouter({ creator }: Pick<Engines, 'creator'>): Router {
  const router = Router()
  addScreenPageRoutes(router, creator)
  router.use('/creator', localOnly)
  addItemRoutes(router, creator)
  addScreenRoutes(router, creator)
  addMediaRoutes(router, creator)
  router.use(answerRefusal)
  return router
}
