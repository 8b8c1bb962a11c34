import type { BrowserWindow, Cookie, Session } from '#desktop/index.ts'
import type { Account } from '../identity.ts'
import {
  getStoredTikTokIdentity,
  getTikTokSessionId,
  getTikTokTargetIdc,
  isSignedIn,
  persistTikTokIdentity,
  persistTikTokSessionId,
  persistTikTokTargetIdc,
  TIKTOK_ORIGIN,
} from '../session.ts'
import { fetchTikTokIdentityFromSession } from './account-info.ts'
import { extractTikTokIdentityFromWindow } from './page-scan.ts'

/** `half` is signed in, but without both cookies that the live connection needs. */
export type SignIn = 'unreadable' | 'none' | 'half' | 'whole'

/** Copies the sign-in from the login session into the settings. Captures may overlap each other and a sign-out. */
export function createCapture(loginSession: Session) {
  /** Another one with each sign-out. What began under an earlier one writes nothing back. */
  let signOut: Promise<unknown> = Promise.resolve()
  let lookup: { signIn: string; account: Promise<Account | null> } | undefined

  /** The login window asks every moment, and TikTok gets one request at a time. */
  async function lookUpAccount(cookies: Cookie[]): Promise<Account | null> {
    // Not all cookies: the site renews some with every request, and each check would queue up for one of its own.
    const signIn = `${getTikTokSessionId(cookies)} ${getTikTokTargetIdc(cookies)}`
    if (lookup) {
      const running = lookup
      const account = await running.account
      // With another sign-in it may be another account.
      return running.signIn === signIn ? account : lookUpAccount(cookies)
    }
    const account = fetchTikTokIdentityFromSession(loginSession).finally(() => {
      lookup = undefined
    })
    lookup = { signIn, account }
    return account
  }

  /** An account's open id never changes. Only in a login window can it have become another account. */
  async function capture(loginWindow?: BrowserWindow): Promise<SignIn> {
    const lastSignOut = signOut
    const isOvertaken = () => signOut !== lastSignOut
    await lastSignOut
    const cookies = await loginSession.cookies.get({ url: TIKTOK_ORIGIN }).catch(() => null)
    if (!cookies) return 'unreadable'
    if (isOvertaken() || !isSignedIn(cookies, Date.now())) return 'none'

    const sessionId = getTikTokSessionId(cookies)
    const targetIdc = getTikTokTargetIdc(cookies)
    if (persistTikTokSessionId(sessionId)) console.log('[TIKTOK] Session ID captured and stored')
    if (persistTikTokTargetIdc(targetIdc))
      console.log('[TIKTOK] Session region (tt-target-idc) captured and stored')

    if (loginWindow || !getStoredTikTokIdentity()) {
      let account = await lookUpAccount(cookies)
      if (!account && loginWindow) account = await extractTikTokIdentityFromWindow(loginWindow)
      if (isOvertaken()) return 'none'
      if (account) persistTikTokIdentity(account)
    }
    return sessionId && targetIdc ? 'whole' : 'half'
  }

  async function forget(): Promise<void> {
    const cleared = loginSession.clearStorageData({ storages: ['cookies'] })
    // The caller hears of a failure. Later captures only wait for the end.
    signOut = cleared.catch(() => {})
    await cleared
  }

  return { capture, forget }
}
