import { readJson } from '#core/read-up-to.ts'
import type { Session } from '#desktop/index.ts'
import { type Account, cleanAccount } from '../identity.ts'
import { TIKTOK_LOGIN_USER_AGENT, TIKTOK_ORIGIN } from '../session.ts'

const PATHS = ['/passport/web/account/info/', '/passport/account/info/v2/']
const REQUEST_TIMEOUT_MS = 10_000

/** Asks TikTok who is signed in. Null when it doesn't say. */
export async function fetchTikTokIdentityFromSession(
  loginSession: Pick<Session, 'fetch'>,
): Promise<Account | null> {
  for (const path of PATHS) {
    // Not logged: the failure of a request can quote its headers.
    const account = await askFor(path, loginSession).catch(() => null)
    if (account) return account
  }
  return null
}

async function askFor(path: string, loginSession: Pick<Session, 'fetch'>): Promise<Account | null> {
  const response = await loginSession.fetch(TIKTOK_ORIGIN + path, {
    headers: { Referer: `${TIKTOK_ORIGIN}/`, 'User-Agent': TIKTOK_LOGIN_USER_AGENT },
    signal: AbortSignal.timeout(REQUEST_TIMEOUT_MS),
  })
  return response.ok ? readAccount(await readJson(response)) : null
}

function readAccount(answer: { data?: Record<string, unknown> }): Account | null {
  const data = answer.data ?? {}
  return cleanAccount(
    data.open_id || data.openId || data.user_id_str || data.user_id || '',
    data.username || data.screen_name || data.name || '',
  )
}
