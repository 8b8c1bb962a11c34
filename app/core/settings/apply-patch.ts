import { checkCustomCommandsPatch } from '../../contracts/settings/custom-commands.ts'
import { normalizeSettings } from '../../contracts/settings/normalize.ts'
import { normalizeSocialsOverlay } from '../../contracts/settings/socials-overlay.ts'
import { normalizeSoundAlerts } from '../../contracts/settings/sound-alerts.ts'
import { normalizeSoundboard } from '../../contracts/settings/soundboard.ts'
import { isRecord, type JsonRecord } from '../../contracts/settings/values.ts'
import { deepMerge } from './deep-merge.ts'

/** Sections that drop what does not fit when they are read, but take no patch that brings it. */
const STRICT_SECTIONS: Record<string, (value: unknown) => unknown> = {
  soundboard: value => normalizeSoundboard(value, { strict: true }),
  soundAlerts: value => normalizeSoundAlerts(value, { strict: true }),
  socialsOverlay: value => normalizeSocialsOverlay(value, { strict: true }),
}

/** Of the two ways to show a peak, the one that a patch turns on wins over the stored other. */
function withOnePeak(patch: JsonRecord): JsonRecord {
  const card = patch.streamerCard
  if (!isRecord(card) || card.showCompactPeak !== true || card.showPeakAsMmr === true) return patch
  return { ...patch, streamerCard: { ...card, showPeakAsMmr: false } }
}

/** The stored settings with the patch in them. A validation error says what the patch brings that can't be taken. */
export function applyPatch(stored: JsonRecord, patch: JsonRecord): JsonRecord {
  if (patch.customCommands !== undefined) {
    checkCustomCommandsPatch(patch.customCommands, stored.customCommands)
  }
  for (const [section, check] of Object.entries(STRICT_SECTIONS)) {
    if (patch[section] !== undefined) check(patch[section])
  }
  return normalizeSettings(deepMerge(stored, withOnePeak(patch)))
}
