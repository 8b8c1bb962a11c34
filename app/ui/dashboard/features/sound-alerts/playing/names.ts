import type { GiftInfo, PublicViewer } from '#contracts/engagement.ts'

/** Names as they are compared: TikTok and the streamer write apostrophes and blanks as they like. */
export const normalizeName = (name: string): string =>
  name.trim().toLowerCase().replace(/['’]/g, '').replace(/\s+/g, ' ')

/** Empty for a viewer who can't be told from others. */
export const comparableId = (user: PublicViewer): string => normalizeName(user.id || user.username)

export function isGift(gift: GiftInfo, id: string | null, name: string | null): boolean {
  if (id && id === gift.id) return true
  const wanted = normalizeName(name ?? '')
  return wanted !== '' && wanted === normalizeName(gift.name)
}
