import { Router } from 'express'
import type { ServerEngines } from '../engines.ts'
import type { SocketServer } from '../socket.ts'
import { createCatalogRouter } from './catalog.ts'
import { createEngagementRouter } from './engagement.ts'
import { createOverlaysRouter } from './overlays.ts'
import { createSettingsRouter } from './settings/router.ts'

export interface RouteDeps extends ServerEngines {
  io: SocketServer
}

/** One router a feature. Each carries its whole paths, and the first that knows a request answers it. */
const ROUTERS: ReadonlyArray<(deps: RouteDeps) => Router> = [
  createSettingsRouter,
  createCatalogRouter,
  createOverlaysRouter,
  createEngagementRouter,
]

export function createRoutes(deps: RouteDeps): Router {
  const router = Router()
  for (const createRouter of ROUTERS) router.use(createRouter(deps))
  return router
}
