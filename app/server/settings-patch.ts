import { normalizeBattleOverlayConfig } from '../contracts/settings/battle-overlay.ts'
import { normalizeChoosePathOverlay } from '../contracts/settings/choose-path-overlay.ts'
import { COUNTER_SHORTCUT_KEYS } from '../contracts/settings/counter-overlay.ts'
import { normalizeGoalOverlayConfig } from '../contracts/settings/goal-overlay.ts'
import { normalizeOverlayShortcutKeys } from '../contracts/settings/hotkeys.ts'
import type { Settings, SettingsPatch } from '../contracts/settings/settings.ts'
import { normalizeSpotifySettings } from '../contracts/settings/spotify.ts'
import { normalizeTimerOverlayConfig } from '../contracts/settings/timer-overlay.ts'
import { validationError } from '../contracts/settings/validation-error.ts'
import { isRecord, type JsonRecord } from '../contracts/settings/values.ts'
import { WINLOSS_SHORTCUT_KEYS } from '../contracts/settings/win-loss-overlay.ts'
import { deepMerge } from '../core/settings/deep-merge.ts'

/** Gets the section as the page sent it, and as it is stored. */
type SectionReader = (sent: unknown, stored: unknown) => unknown

/** For sections that are normalised whole: what the page left out is what is stored, not the default. */
function laidOver(stored: unknown, sent: unknown): JsonRecord {
  return deepMerge(isRecord(stored) ? stored : {}, isRecord(sent) ? sent : {})
}

const READERS: { [Section in keyof Settings]?: SectionReader } = {
  // Arming the simulated keystrokes is a decision of its own that no saved form may take along.
  streamInteractions: sent => {
    if (!isRecord(sent)) return sent
    const { armed, ...rest } = sent
    return rest
  },
  counterOverlay: sent => normalizeOverlayShortcutKeys(sent, COUNTER_SHORTCUT_KEYS),
  winLossOverlay: sent => normalizeOverlayShortcutKeys(sent, WINLOSS_SHORTCUT_KEYS),
  goalOverlay: sent => normalizeGoalOverlayConfig(sent),
  battleOverlay: (sent, stored) => normalizeBattleOverlayConfig(laidOver(stored, sent)),
  timerOverlay: (sent, stored) => normalizeTimerOverlayConfig(laidOver(stored, sent)),
  spotify: sent => normalizeSpotifySettings(sent),
  choosePathOverlay: (sent, stored) => normalizeChoosePathOverlay(laidOver(stored, sent)),
  spotifyOverlay: sent =>
    isRecord(sent) && 'displayOverlayPermanently' in sent
      ? { ...sent, displayOverlayPermanently: sent.displayOverlayPermanently !== false }
      : sent,
}

/** A text or a list in place of a whole section would wipe out what the streamer has set there. */
function refuseBrokenSections(patch: JsonRecord, current: Settings): void {
  for (const [section, sent] of Object.entries(patch)) {
    if (sent !== null && !isRecord(sent) && isRecord(current[section as keyof Settings])) {
      throw validationError(`${section} must be an object.`)
    }
  }
}

/** What a page sent, in a form that the store takes. Anything but an object changes nothing. */
export function readSettingsPatch(body: unknown, current: Settings): SettingsPatch {
  if (!isRecord(body)) return {}
  refuseBrokenSections(body, current)
  const patch: JsonRecord = { ...body }
  for (const [section, read] of Object.entries(READERS)) {
    if (section in patch) patch[section] = read(patch[section], current[section as keyof Settings])
  }
  return patch
}
