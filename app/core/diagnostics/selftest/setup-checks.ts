import type { Checklist, Ending } from './checklist.ts'
import type { SelfTestAccount, SelfTestDeps } from './deps.ts'
import { fetchProbe } from './probes.ts'
import { checkRoomForLivePage, checkStream } from './stream-checks.ts'

const NEUTRAL_SITE = 'https://www.wikipedia.org/'

/** Walks from the internet to a live event, and stops at the first step that can't pass. */
export async function runChecks(deps: SelfTestDeps, list: Checklist): Promise<Ending> {
  let account: SelfTestAccount
  try {
    account = deps.readAccount()
  } catch {
    return list.stop('internet', 'inconclusive', 'settings_unavailable')
  }

  const base = deps.backendBase()
  const [neutral, backend, tiktok] = await Promise.all([
    fetchProbe(deps, deps.publicFetch, NEUTRAL_SITE, 499),
    base ? fetchProbe(deps, list.countedFetch, new URL('/health', base).href, 299) : null,
    fetchProbe(deps, deps.publicFetch, `${deps.tiktokSite()}/`, 499),
  ])
  if (!neutral.ok && !backend?.ok && !tiktok.ok) {
    return list.stop('internet', 'fail', neutral.timedOut ? 'internet_timeout' : 'internet_unreachable')
  }
  list.pass('internet', neutral.ok ? 'reachable' : 'reachable_via_dependency')

  if (tiktok.timedOut) return list.stop('tiktok_reachable', 'fail', 'tiktok_timeout')
  if (!tiktok.ok) return list.stop('tiktok_reachable', 'inconclusive', 'tiktok_unreachable')
  list.pass('tiktok_reachable', 'reachable')

  // The backend knows a streamer by their open id. Without one, a session or a key of their own is enough.
  if (account.openId || (!backend && account.session)) list.pass('tiktok_login', 'ready')
  else if (!backend && account.manualKey) list.skip('tiktok_login', 'own_key_in_use')
  else return list.stop('tiktok_login', 'not_testable', 'identity_pending', 'login_required')

  if (!account.username) {
    list.skip('signing_key', 'username_required')
    return list.stop('username', 'fail', 'handle_invalid')
  }

  if (!backend && !account.manualKey && account.session && deps.canUseLivePage()) {
    list.skip('signing_key', 'live_page_in_use')
    return checkRoomForLivePage(deps, list, account.username)
  }

  const key = backend?.ok === false ? null : account.manualKey || (await vendedKey(deps, list, account))
  if (!key) return list.stop('signing_key', 'fail', 'sign_key_unavailable')
  list.pass('signing_key', account.manualKey ? 'manual_key_ready' : 'key_ready')
  return checkStream(deps, list, account, key)
}

function vendedKey(deps: SelfTestDeps, list: Checklist, { openId, username }: SelfTestAccount) {
  const request = { tiktokOpenId: openId, tiktokUsername: username, fetchImpl: list.countedFetch }
  return deps.getSignApiKey(request).catch(() => null)
}
