import type { EngagementState } from '#contracts/engagement.ts'
import { loadState } from './creator-mvp.ts'
import type { OverlayEvents } from './start-overlay.ts'

/** The options of `startOverlay` for a page that draws the session's snapshot, and hears `events` besides. */
export function followSession(draw: (state: EngagementState) => void, events: OverlayEvents = {}) {
  return {
    state: { read: loadState, draw, pushedAs: 'engagement-state' as const },
    events: { ...events, 'engagement-state': draw },
  }
}
