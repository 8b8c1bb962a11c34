import type { TikTokLoginStatus } from '#contracts/features/tiktok-login.ts'
import { tikTokIdentityStatus } from '../identity.ts'
import { getStoredTikTokIdentity } from '../session.ts'

export type StatusFields = Partial<TikTokLoginStatus>

export const LOGIN_NEEDED = { state: 'login-needed', label: 'TikTok login needed' } satisfies StatusFields
export const CHECK_FAILED = { state: 'check-failed', label: 'Signed-in check failed' } satisfies StatusFields

export function tiktokStatusSnapshot(fields: StatusFields): TikTokLoginStatus {
  return {
    platform: 'tiktok',
    connected: false,
    ...LOGIN_NEEDED,
    signedInCheck: 'failure',
    liveStatus: 'unknown',
    roomInfoFound: false,
    apiHostDetected: null,
    currentHost: null,
    repliesFail: false,
    lastCheckedAt: new Date().toISOString(),
    ...tikTokIdentityStatus(getStoredTikTokIdentity()),
    ...fields,
  }
}

/** A stored identity tells a sign-in that has lapsed from one that never was. */
export function describeSignIn(isSignedIn: boolean): StatusFields {
  const isKnown = getStoredTikTokIdentity() !== null
  if (isSignedIn) {
    const label = isKnown ? 'TikTok connected' : 'TikTok connected - identity pending'
    return { connected: true, state: 'connected', label, signedInCheck: 'success' }
  }
  if (!isKnown) return LOGIN_NEEDED
  const label = 'TikTok session expired. Please reconnect.'
  return { state: 'session-expired', label, ...tikTokIdentityStatus(null) }
}
