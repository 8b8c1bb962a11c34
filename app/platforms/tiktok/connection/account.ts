import { textOf } from '#contracts/readers.ts'
import type { Settings } from '#contracts/settings/settings.ts'
import { tiktokHandle } from '#contracts/tiktok-handle.ts'
import type { SessionPair } from '../transports/live-connection.ts'

export interface Account {
  /** In lower case: TikTok's room lookup minds the case, while handles don't. Empty when there is none. */
  username: string
  openId: string
  /** The streamer's own signing key, which goes before the backend's. */
  manualKey: string
  hasSessionId: boolean
  /** TikTok takes both cookies or none. */
  session: SessionPair | null
  allowsRelay: boolean
}

/** These settings have no normaliser, and people edit them by hand. */
export function readAccount(settings: Settings): Account {
  const sessionId = textOf(settings.tiktokSessionId).trim()
  const ttTargetIdc = textOf(settings.tiktokTargetIdc).trim()
  return {
    username: tiktokHandle(textOf(settings.tiktokUsername)),
    openId: textOf(settings.tiktokIdentity?.openId).trim(),
    manualKey: textOf(settings.tiktokSign?.apiKey).trim(),
    hasSessionId: sessionId !== '',
    session: sessionId && ttTargetIdc ? { sessionId, ttTargetIdc } : null,
    allowsRelay: settings.tiktokManagedFallback === true,
  }
}
