import type { TikTokIdentity } from '#contracts/settings/tiktok.ts'

/** What TikTok's pages and cookies tell about an account, brought into a form that settings and pages can trust. */

export const TIKTOK_DOMAIN = 'tiktok.com'
const TIKTOK_IDENTITY_MAX_LENGTH = 128

export function safeTikTokHost(url: string): string | null {
  const host = URL.parse(url)?.hostname ?? ''
  const isTikTok = host === TIKTOK_DOMAIN || host.endsWith(`.${TIKTOK_DOMAIN}`)
  return isTikTok && /^[a-z0-9.-]+$/.test(host) ? host : null
}

export const isSecureTikTokUrl = (url: string) =>
  URL.parse(url)?.protocol === 'https:' && safeTikTokHost(url) !== null

/** Empty when it can't be an id. */
export function cleanTikTokOpenId(value: unknown): string {
  const id = String(value ?? '').trim()
  return /^[\w-]+$/.test(id) && id.length <= TIKTOK_IDENTITY_MAX_LENGTH ? id : ''
}

export function cleanTikTokUsername(value: unknown): string {
  const name = String(value ?? '').replace(/[^\w.-]/g, '')
  return name.slice(0, TIKTOK_IDENTITY_MAX_LENGTH)
}

export type Account = Pick<TikTokIdentity, 'openId' | 'username'>

/** Null without a usable open id. */
export function cleanAccount(openId: unknown, username: unknown): Account | null {
  const account = { openId: cleanTikTokOpenId(openId), username: cleanTikTokUsername(username) }
  return account.openId ? account : null
}

export function tikTokIdentityStatus(identity: TikTokIdentity | null) {
  return {
    tiktokOpenId: identity?.openId || null,
    tiktokUsername: identity?.username || null,
    identityPersisted: Boolean(identity?.openId),
  }
}
