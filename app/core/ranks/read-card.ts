import type { ModeRank, RankCard } from '#contracts/features/ranks.ts'
import { MAX_RANK_TEXT_LENGTH, readLookup } from '#contracts/ranks/player.ts'
import { choice, isRecord } from '#contracts/readers.ts'
import { STREAMER_CARD_MODES } from '#contracts/settings/streamer-card.ts'

const MAX_RATING = 10_000

export const isRating = (value: unknown): value is number =>
  typeof value === 'number' && Number.isInteger(value) && value >= 0 && value <= MAX_RATING

const isText = (value: unknown): value is string =>
  typeof value === 'string' && value.length <= MAX_RANK_TEXT_LENGTH

export function readModeRank(value: unknown): ModeRank | undefined {
  if (!isRecord(value)) return undefined
  const { rank, division = '', mmr, peak = mmr } = value
  if (!isText(rank) || !rank || !isText(division) || !isRating(mmr) || !isRating(peak)) return undefined
  return { rank, division, mmr, peak: Math.max(mmr, peak) }
}

/** A card from a request or a file. Undefined unless all of it is sound. */
export function readCard(value: unknown, now: number): RankCard | undefined {
  if (!isRecord(value) || !isRecord(value.modes)) return undefined
  const { username, updatedAt = now } = value
  const lookup = readLookup(value.lookup)
  if (!lookup || !isText(username) || !username || typeof updatedAt !== 'number') return undefined

  const modes: RankCard['modes'] = {}
  for (const [name, given] of Object.entries(value.modes)) {
    const mode = choice(name, STREAMER_CARD_MODES, undefined)
    const rank = readModeRank(given)
    if (!mode || !rank) return undefined
    modes[mode] = rank
  }
  return { lookup, username, updatedAt, modes }
}
