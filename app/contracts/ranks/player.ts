import { choice, isRecord } from '../readers.ts'
import { RANK_PLATFORMS, type RankLookup } from '../settings/streamer-card.ts'

export const MAX_RANK_TEXT_LENGTH = 64

/** The name by which the site knows the player. Steam's players tend to paste the address of their profile. */
export function profileName({ platform, username }: RankLookup): string {
  if (platform !== 'steam' || !username.includes('/')) return username
  const path = username.replace(/[?#].*/, '')
  return path.split('/').filter(Boolean).at(-1) ?? ''
}

/** Undefined for what names nobody. Dots alone would lead out of the profile's address. */
export function readLookup(value: unknown): RankLookup | undefined {
  if (!isRecord(value) || typeof value.username !== 'string') return undefined
  const platform = choice(value.platform, RANK_PLATFORMS, undefined)
  if (!platform) return undefined
  const lookup = { platform, username: value.username.trim() }
  const name = profileName(lookup)
  const isUsable = name.length <= MAX_RANK_TEXT_LENGTH && !/^\.*$/.test(name)
  return isUsable && !/[\p{Cc}\p{Cs}]/u.test(lookup.username) ? lookup : undefined
}

export const playerKey = (lookup: RankLookup) => `${lookup.platform}:${profileName(lookup).toLowerCase()}`

/** `other` may come straight from the settings. */
export function isSamePlayer(lookup: RankLookup, other: unknown): boolean {
  const read = readLookup(other)
  return read !== undefined && playerKey(read) === playerKey(lookup)
}
