import { DOWNLOAD_HOST, WEB_SITE_URL } from '#contracts/maker-addresses.ts'
import { shell } from '#desktop/index.ts'

const WEB_SITE_HOST = new URL(WEB_SITE_URL).hostname

/** The sites that our pages link to. Their subdomains are other sites. */
const SITES = new Set([
  WEB_SITE_HOST,
  `www.${WEB_SITE_HOST}`,
  DOWNLOAD_HOST,
  'developer.spotify.com',
  'discord.com',
  'discord.gg',
])
const OWN_HOSTS = new Set(['127.0.0.1', 'localhost'])

/** What a page may open in the system's browser: a page shows texts from outside and must not hand on any link. */
export function isAllowedExternalUrl(text: string): boolean {
  const url = URL.parse(text.trim())
  if (!url) return false
  // The song service sends its sign-in back to the local server, so it has to begin there, in a real browser.
  if (url.protocol === 'http:') return OWN_HOSTS.has(url.hostname) && url.pathname === '/api/spotify/login'
  return url.protocol === 'https:' && SITES.has(url.hostname)
}

/** Whether the link was handed to the system's browser. */
export async function openAllowedExternal(text: string): Promise<boolean> {
  if (!isAllowedExternalUrl(text)) {
    console.warn('[SHELL] Blocked external URL request.')
    return false
  }
  // As we have read it. Whoever opens it could read the text in another way.
  await shell.openExternal(new URL(text).href)
  return true
}
