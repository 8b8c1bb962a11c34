import { createHash } from 'node:crypto'
import { textOf } from '#contracts/readers.ts'
import type { Settings } from '#contracts/settings/settings.ts'
import { isForeignRoom, tiktokHandle } from '#contracts/tiktok-handle.ts'

export const streamerHandle = (settings: Settings) => tiktokHandle(textOf(settings.tiktokUsername))

/** The mark of a stream: of the account's open id or, while nobody was signed in, of the handle. */
export const keyOf = (name: string) => createHash('sha256').update(`tiktok:${name}`).digest('hex')

/** Whose streams these are. Empty while nobody is named. An account keeps its open id when its handle changes. */
export function streamerKey({ tiktokUsername, tiktokIdentity }: Settings): string {
  const username = textOf(tiktokUsername).trim().toLowerCase()
  const isForeign = isForeignRoom(username, textOf(tiktokIdentity?.username))
  const name = (!isForeign && textOf(tiktokIdentity?.openId).trim()) || username
  return name && keyOf(name)
}
