import { createHash } from 'node:crypto'
import type { Settings } from '../../contracts/settings/settings.ts'
import { textOf } from '../../contracts/settings/values.ts'
import { tiktokHandle } from '../../contracts/tiktok-handle.ts'

export const creatorHandle = (settings: Settings) => tiktokHandle(textOf(settings.tiktokUsername))

/** Whose streams these are. Empty while nobody is named. */
export function creatorKey(settings: Settings): string {
  const name =
    textOf(settings.tiktokIdentity?.openId).trim() || textOf(settings.tiktokUsername).trim().toLowerCase()
  return name && createHash('sha256').update(`tiktok:${name}`).digest('hex')
}
