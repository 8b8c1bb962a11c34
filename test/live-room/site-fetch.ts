/** `fetch`, but whatever goes to an https address out there arrives at the site on loopback, which is told the host. */
export function fetchFromSite(siteUrl: string, request: typeof fetch): typeof fetch {
  return (input, init) => {
    const url = URL.parse(String(input))
    if (url?.protocol !== 'https:' || url.hostname === '127.0.0.1') return request(input, init)
    const headers = new Headers(init?.headers)
    headers.set('x-forwarded-host', url.host)
    return request(siteUrl + url.pathname + url.search, { ...init, headers })
  }
}

// A program that a test starts loads this file before its own.
if (process.env.ZINTRA_TEST_SITE) globalThis.fetch = fetchFromSite(process.env.ZINTRA_TEST_SITE, fetch)
