import { SNAPSHOT_SETTINGS } from '../contracts/engagement.ts'
import type { Settings, SettingsPatch } from '../contracts/settings/settings.ts'
import type { Broadcast } from '../contracts/socket-events.ts'
import type { Engagement } from '../core/engagement/index.ts'

/** The sections that running overlays draw from, in the order in which they hear of changes. */
const OVERLAY_CONFIG_KEYS = [
  'followReveal',
  'battleOverlay',
  'streamerCard',
  'controllerOverlay',
  'giftOverlay',
  'giftTrackerOverlay',
  'topGiftOverlay',
  'topGiftStreakOverlay',
  'counterOverlay',
  'winLossOverlay',
  'goalOverlay',
  'goalsOverlay',
  'leaderboardsOverlay',
  'multichatOverlay',
  'chatFeedOverlay',
  'giftFeedOverlay',
  'ttsOverlay',
  'spotifyOverlay',
  'timerOverlay',
  'interactionShowcaseOverlay',
  'socialsOverlay',
  'choosePathOverlay',
  'streamInteractions',
] as const satisfies ReadonlyArray<keyof Settings>

/** Sections that the session's snapshot is computed from or carries along. */
const SNAPSHOT_INPUTS = [...SNAPSHOT_SETTINGS, 'goalOverlay'] as const

/** Tells every page what a save changed: each section whole, as it was saved. */
export function emitConfigUpdates(
  { broadcast, engagement }: { broadcast: Broadcast; engagement: Engagement },
  patch: SettingsPatch,
  saved: Settings,
): void {
  for (const section of OVERLAY_CONFIG_KEYS) {
    if (patch[section]) broadcast('overlay-config-update', { [section]: saved[section] })
  }
  if (SNAPSHOT_INPUTS.some(section => patch[section])) engagement.emitState()
  if (patch.bossOverlay) broadcast('overlay-config-update', { bossOverlay: saved.bossOverlay })
}
