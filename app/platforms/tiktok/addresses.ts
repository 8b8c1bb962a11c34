import { isPackagedBuild } from '#core/backend-fetch.ts'

/** Where the platform and its signing service answer. Origins, without a trailing slash. */
export interface LiveAddresses {
  site: string
  webcast: string
  signing: string
  relay: string
}

const TIKTOK_DOMAIN = 'tiktok.com'

/** By these names the signed-in browser knows the platform: its cookies are theirs. */
export const PLATFORM = {
  site: `https://www.${TIKTOK_DOMAIN}`,
  webcast: `https://webcast.${TIKTOK_DOMAIN}`,
}

export function standIn(address: string | undefined): string | undefined {
  if (isPackagedBuild()) return undefined
  const url = URL.parse(address ?? '')
  return url?.hostname === '127.0.0.1' ? url.origin : undefined
}

/**
 * Tests put a room of their own in the place of both. The session goes there, so it must be on this machine, and an
 * installed build takes none.
 */
export function liveAddresses(): LiveAddresses {
  const platform = standIn(process.env.ZINTRA_TIKTOK_URL)
  const signing = standIn(process.env.ZINTRA_SIGNING_URL)
  return {
    site: platform ?? PLATFORM.site,
    webcast: platform ?? PLATFORM.webcast,
    signing: signing ?? 'https://api.eulerstream.com',
    relay: signing?.replace(/^http/, 'ws') ?? 'wss://ws.eulerstream.com',
  }
}

/** Cookies go to TikTok alone, and only encrypted. Redirects and the signing service can name any address. */
export function mayReceiveCookies(address: string | URL): boolean {
  const url = URL.parse(address)
  if (!url) return false
  if (url.origin.replace(/^ws/, 'http') === liveAddresses().site) return true
  const isTikTok = url.hostname === TIKTOK_DOMAIN || url.hostname.endsWith(`.${TIKTOK_DOMAIN}`)
  return isTikTok && (url.protocol === 'https:' || url.protocol === 'wss:')
}
