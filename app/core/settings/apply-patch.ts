import { isRecord, type JsonRecord } from '#contracts/readers.ts'
import { checkCustomCommandsPatch } from '#contracts/settings/custom-commands.ts'
import { checkFollowThanksPatch } from '#contracts/settings/follow-thanks.ts'
import { normalizeSettings } from '#contracts/settings/normalize.ts'
import { validationError } from '#contracts/settings/validation-error.ts'
import { deepMerge } from './deep-merge.ts'

/** Far more than any section needs. A few thousand levels could be saved but never be read again. */
const MAX_DEPTH = 32

function nestsDeeperThan(levels: number, value: unknown): boolean {
  if (typeof value !== 'object' || value === null) return false
  return levels === 0 || Object.values(value).some(member => nestsDeeperThan(levels - 1, member))
}

/** Of the two ways to show a peak, the one that a patch turns on wins over the stored other. */
function withOnePeak(patch: JsonRecord): JsonRecord {
  const card = patch.streamerCard
  if (!isRecord(card) || card.showCompactPeak !== true || card.showPeakAsMmr === true) return patch
  return { ...patch, streamerCard: { ...card, showPeakAsMmr: false } }
}

/** The stored settings with the patch in them. A validation error says what the patch brings that can't be taken. */
export function applyPatch(stored: JsonRecord, patch: JsonRecord): JsonRecord {
  if (nestsDeeperThan(MAX_DEPTH, patch)) throw validationError('Settings are nested too deeply.')
  if (patch.customCommands !== undefined) {
    checkCustomCommandsPatch(patch.customCommands, stored.customCommands)
  }
  checkFollowThanksPatch(patch.followThanks, stored.followThanks)
  return normalizeSettings(deepMerge(stored, withOnePeak(patch)))
}
