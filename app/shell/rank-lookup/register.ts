import { createRankLookups, type RankLookups } from '#core/ranks/lookup.ts'
import { app } from '#desktop/index.ts'
import { standIn } from '#platforms/tiktok/addresses.ts'
import type { Engines } from '#server/engines.ts'
import { pushToAll } from '../bridge/push.ts'
import { dashboardEvents } from '../windows/dashboard-window.ts'
import { openProfileWindow } from './profile-window.ts'

/** Sets one timer; no browser starts before there is somebody to look up. */
export function registerRankLookup(engines: Pick<Engines, 'rankCards' | 'settings'>): RankLookups {
  const lookups = createRankLookups({
    readSettings: engines.settings.getSettings,
    cards: engines.rankCards,
    openPage: openProfileWindow,
    onStatus: status => pushToAll('onRankLookupStatus', status),
    site: standIn(process.env.ZINTRA_RANK_SITE_URL),
  })
  // The hidden window is gone at once, so the quit goes on. Left open, it would keep the application alive.
  app.on('before-quit', lookups.cancel)
  dashboardEvents.on('closed', lookups.cancel)
  lookups.startRefreshing()
  return lookups
}
