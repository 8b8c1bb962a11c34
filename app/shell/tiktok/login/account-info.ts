import { readJson } from '../../../core/read-up-to.ts'
import { type Account, cleanAccount, isSecureTikTokUrl } from '../identity.ts'
import { TIKTOK_LOGIN_USER_AGENT, TIKTOK_ORIGIN } from '../session.ts'

const PATHS = ['/passport/web/account/info/', '/passport/account/info/v2/']
const REQUEST_TIMEOUT_MS = 10_000
const MAX_REDIRECTS = 5

/** Asks TikTok whose cookies these are. Null when it doesn't say. */
export async function fetchTikTokIdentityFromSession(
  cookieHeader: string,
  request: typeof fetch,
): Promise<Account | null> {
  if (!cookieHeader) return null
  for (const path of PATHS) {
    // Not logged: the failure of a request can quote its headers.
    const account = await askFor(TIKTOK_ORIGIN + path, cookieHeader, request).catch(() => null)
    if (account) return account
  }
  return null
}

async function askFor(
  firstUrl: string,
  cookieHeader: string,
  request: typeof fetch,
): Promise<Account | null> {
  const headers = {
    Cookie: cookieHeader,
    Referer: `${TIKTOK_ORIGIN}/`,
    'User-Agent': TIKTOK_LOGIN_USER_AGENT,
  }
  const signal = AbortSignal.timeout(REQUEST_TIMEOUT_MS)
  let url = firstUrl
  // Redirects are followed by hand, because each one takes the cookies along.
  for (let redirects = 0; redirects <= MAX_REDIRECTS && isSecureTikTokUrl(url); redirects++) {
    const response = await request(url, { headers, signal, redirect: 'manual' })
    if (response.ok) return readAccount(await readJson(response))
    await response.body?.cancel()
    const location = response.headers.get('location')
    if (response.status >= 400 || !location) return null
    url = new URL(location, url).href
  }
  return null
}

function readAccount(answer: { data?: Record<string, unknown> }): Account | null {
  const data = answer.data ?? {}
  return cleanAccount(
    data.open_id || data.openId || data.user_id_str || data.user_id || '',
    data.username || data.screen_name || data.name || '',
  )
}
