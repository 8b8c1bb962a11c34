import { Router } from 'express'
import type { Engines } from '../engines.ts'
import { createAnalyticsRouter } from './analytics.ts'
import { createBattleRouter } from './battle.ts'
import { createBossRouter } from './boss.ts'
import { createCatalogRouter } from './catalog.ts'
import { createChoosePathRouter } from './choose-path.ts'
import { createCountersRouter } from './counters.ts'
import { createCreatorRouter } from './creator/router.ts'
import { createDiagnosticsRouter } from './diagnostics.ts'
import { createEngagementRouter } from './engagement.ts'
import { createFollowRankRouter } from './follow-rank.ts'
import { createInteractionsRouter } from './interactions.ts'
import { createOverlaysRouter } from './overlays.ts'
import { createSettingsRouter } from './settings/router.ts'
import { createSocialsRouter } from './socials.ts'
import { createSoundsRouter } from './sounds/router.ts'
import { createSpotifyRouter } from './spotify.ts'
import { createStreamerCardRouter } from './streamer-card.ts'
import { createTimerRouter } from './timer.ts'
import { createTtsRouter } from './tts.ts'

/** One router a feature. Each carries its whole paths, and the first that knows a request answers it. */
const ROUTERS: ReadonlyArray<(engines: Engines) => Router> = [
  createDiagnosticsRouter,
  createStreamerCardRouter,
  createSettingsRouter,
  createCatalogRouter,
  createAnalyticsRouter,
  createCreatorRouter,
  createOverlaysRouter,
  createChoosePathRouter,
  createEngagementRouter,
  createInteractionsRouter,
  createSocialsRouter,
  createBattleRouter,
  createBossRouter,
  createFollowRankRouter,
  createTimerRouter,
  createSoundsRouter,
  createCountersRouter,
  createSpotifyRouter,
  createTtsRouter,
]

export function createRoutes(engines: Engines): Router {
  const router = Router()
  for (const createRouter of ROUTERS) router.use(createRouter(engines))
  return router
}
