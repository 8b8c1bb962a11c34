import { settings } from '../../core/settings/store.ts'
import type { Session } from '../desktop/index.ts'

/** The streamer's own sign-in, as far as the TikTok connection needs it to see what a signed-in viewer sees. */

const TIKTOK_ORIGIN = 'https://www.tiktok.com'

/** Captured again and again: an equal value costs no write, and an empty one never replaces a sign-in. */
function persist(key: 'tiktokSessionId' | 'tiktokTargetIdc', captured: string): boolean {
  const value = captured.trim()
  if (!value || value === settings.getSettings()[key]) return false
  settings.updateSettings({ [key]: value })
  return true
}

/** The value is a credential: callers may log that it was stored, never what. */
export const persistTikTokSessionId = (value: string) => persist('tiktokSessionId', value)
export const persistTikTokTargetIdc = (value: string) => persist('tiktokTargetIdc', value)

/** The data centre that the session belongs to. Empty when no cookie tells. */
export async function getTikTokTargetIdc(cookies: Session['cookies']): Promise<string> {
  try {
    const found = await cookies.get({ url: TIKTOK_ORIGIN, name: 'tt-target-idc' })
    return found.find(cookie => cookie.value)?.value.trim() ?? ''
  } catch {
    return ''
  }
}

/** Signing out leaves nothing behind that could still act as the streamer, not even a session we can't decrypt. */
export function clearTikTokIdentity(): void {
  settings.updateSettings({ tiktokIdentity: null, tiktokSessionId: null, tiktokTargetIdc: null })
}
