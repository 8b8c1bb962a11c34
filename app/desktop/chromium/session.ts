import type { Cookie, Session } from '../desktop-shell.ts'
import { browserFor } from './browser/browser.ts'
import { hasProfile } from './browser/profile.ts'
import { createSessionFetch } from './session-fetch.ts'

/** Whether the browser would send the cookie there. A domain that begins with a dot has subdomains. */
function isSentTo(
  { protocol, hostname, pathname }: URL,
  { domain = '', path = '/', secure }: Cookie,
): boolean {
  const isHost = domain.startsWith('.') ? `.${hostname}`.endsWith(domain) : hostname === domain
  const isPath = pathname === path || pathname.startsWith(path.endsWith('/') ? path : `${path}/`)
  return isHost && isPath && (!secure || protocol === 'https:')
}

/** The cookies of a login partition. One that nobody ever signed in to needs no browser to have none. */
function openSession(partition: string): Session {
  const requests = createSessionFetch(partition)
  return {
    fetch: requests.fetch,
    cookies: {
      async get({ url, name }) {
        if (!hasProfile(partition)) return []
        const stored = await browserFor(partition).devtools.send('Storage.getCookies')
        return stored.cookies
          .map(
            ({ expires, ...cookie }): Cookie => ({
              ...cookie,
              expirationDate: cookie.session ? undefined : expires,
            }),
          )
          .filter(cookie => (!name || cookie.name === name) && isSentTo(new URL(url), cookie))
      },
    },
    async clearStorageData() {
      // An answer that is still on its way could bring new ones.
      requests.close()
      if (hasProfile(partition)) await browserFor(partition).devtools.send('Storage.clearCookies')
    },
  }
}

export const session = {
  /** Our own pages are files, and those are read anew each time. */
  defaultSession: { async clearCache() {} },
  fromPartition: (partition: string) => ({
    ...openSession(partition),
    // This browser refuses other people's pages every permission and every download from the start.
    setPermissionRequestHandler() {},
    on() {},
  }),
}
