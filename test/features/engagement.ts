import { SIGNED_OUT_STATE } from '#contracts/features/spotify.ts'
import type { ServerEvent } from '#contracts/socket-events.ts'
import { createCatalog } from '#core/catalog/catalog.ts'
import { openDatabase } from '#core/database/database.ts'
import { createEngagement, type EngagementDeps } from '#core/engagement/engagement.ts'

export const TIKTOK_SITE = 'https://tiktok.example'

export const viewer = { userId: '71', uniqueId: 'some.viewer', nickname: 'Some Viewer' }

/** An engine with a catalog of its own, and a list of everything that pages would get from it. */
export function createTestEngagement(deps: Partial<EngagementDeps> = {}) {
  const sent: ServerEvent[] = []
  const catalog = createCatalog(openDatabase(':memory:'))
  const engagement = createEngagement({
    readSettings: () => ({}) as never,
    broadcast: (...message) => sent.push(message[0]),
    catalog,
    fetch: () => Promise.reject(new Error('No test asks the real site.')),
    tiktokSite: () => TIKTOK_SITE,
    beforePages() {},
    afterPages() {},
    runChatEffects() {},
    speech: { getTtsQueue: () => [], resetSession() {} },
    getSpotifyState: () => SIGNED_OUT_STATE,
    ...deps,
  })
  return { engagement, catalog, sent }
}
