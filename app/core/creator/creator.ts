import type { DatabaseSync } from 'node:sqlite'
import type { Broadcast } from '#contracts/socket-events.ts'
import { type Clock, completeClock } from '../clock.ts'
import type { Matcher } from '../rules/matcher.ts'
import { createMedia } from './media.ts'
import { createOverlayStore } from './overlays.ts'
import { createScreenStore } from './screens.ts'
import { createWebhooks } from './webhooks.ts'

interface CreatorDeps extends Partial<Clock> {
  db: DatabaseSync
  matcher: Matcher
  fetch: typeof fetch
  broadcast: Broadcast
}

/** What the streamer makes under "Create": alert designs with their pictures, webhooks, and the Screens of both. */
export function createCreator({ db, matcher, fetch, broadcast, ...given }: CreatorDeps) {
  const clock = completeClock(given)
  const { wallNow } = clock
  function onChange(): void {
    webhooks.forgetLiveWebhooks()
    broadcast('creator-change')
  }
  const store = { db, wallNow, onChange }
  const overlays = createOverlayStore(store)
  const screens = createScreenStore(store, overlays)
  const webhooks = createWebhooks({ overlays, screens, matcher, fetch, ...clock })
  return { overlays, screens, webhooks, media: createMedia({ overlays, wallNow }) }
}

export type Creator = ReturnType<typeof createCreator>
