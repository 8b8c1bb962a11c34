import { isRecord, type JsonRecord } from '#contracts/readers.ts'
import { normalizeBattleOverlayConfig } from '#contracts/settings/battle-overlay.ts'
import { normalizeChoosePathOverlay } from '#contracts/settings/choose-path-overlay.ts'
import { COUNTER_SHORTCUT_KEYS } from '#contracts/settings/counter-overlay.ts'
import { defaultSettings } from '#contracts/settings/default-settings.ts'
import { normalizeGoalOverlayConfig } from '#contracts/settings/goal-overlay.ts'
import { normalizeOverlayShortcutKeys } from '#contracts/settings/hotkeys.ts'
import type { Settings, SettingsPatch } from '#contracts/settings/settings.ts'
import { normalizeSpotifySettings } from '#contracts/settings/spotify.ts'
import { normalizeTimerOverlayConfig } from '#contracts/settings/timer-overlay.ts'
import { validationError } from '#contracts/settings/validation-error.ts'
import { WINLOSS_SHORTCUT_KEYS } from '#contracts/settings/win-loss-overlay.ts'

/** Gets the section as the page sent it, which may be a part of it. */
type SectionReader = (sent: JsonRecord, current: Settings) => unknown

const READERS: { [Section in keyof Settings]?: SectionReader } = {
  // Arming the simulated keystrokes is a decision of its own that no saved form may take along.
  streamInteractions: ({ armed, ...rest }) => rest,
  counterOverlay: sent => normalizeOverlayShortcutKeys(sent, COUNTER_SHORTCUT_KEYS),
  winLossOverlay: sent => normalizeOverlayShortcutKeys(sent, WINLOSS_SHORTCUT_KEYS),
  goalOverlay: sent => normalizeGoalOverlayConfig(sent),
  // These are normalised whole: what the page left out is what is stored, not the default.
  battleOverlay: (sent, { battleOverlay }) => normalizeBattleOverlayConfig({ ...battleOverlay, ...sent }),
  timerOverlay: (sent, { timerOverlay }) =>
    normalizeTimerOverlayConfig({
      ...timerOverlay,
      ...sent,
      deltas: { ...timerOverlay.deltas, ...(isRecord(sent.deltas) && sent.deltas) },
    }),
  choosePathOverlay: (sent, { choosePathOverlay }) =>
    normalizeChoosePathOverlay({ ...choosePathOverlay, ...sent }),
  spotifyOverlay: sent =>
    'displayOverlayPermanently' in sent
      ? { ...sent, displayOverlayPermanently: sent.displayOverlayPermanently !== false }
      : sent,
}

/** A text or a list in place of a whole section would wipe out what the streamer has set there. */
function refuseBrokenSections(patch: JsonRecord): void {
  for (const [section, sent] of Object.entries(patch)) {
    if (sent !== null && !isRecord(sent) && isRecord(defaultSettings[section as keyof Settings])) {
      throw validationError(`${section} must be an object.`)
    }
  }
}

/** What a page sent, in a form that the store takes. Anything but an object changes nothing. */
export function readSettingsPatch(body: unknown, current: Settings): SettingsPatch {
  if (!isRecord(body)) return {}
  const patch: JsonRecord = { ...body }
  // The one section here that null doesn't clear.
  if ('spotify' in patch) patch.spotify = normalizeSpotifySettings(patch.spotify)
  refuseBrokenSections(patch)
  for (const [section, read] of Object.entries(READERS)) {
    const sent = patch[section]
    if (isRecord(sent)) patch[section] = read(sent, current)
  }
  return patch
}
