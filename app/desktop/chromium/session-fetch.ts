import { browserFor } from './browser/browser.ts'
import type { Page } from './browser/page.ts'
import { hasScreen } from './browser/screen.ts'
import { firstState, WindowFrame } from './window-frame.ts'

/** Longer than whoever asks again and again leaves between two requests. */
const IDLE_MS = 60_000

const UNSEEN = { width: 300, height: 200, show: false, skipTaskbar: true }

interface Answer {
  status: number
  headers: [string, string][]
  body: string
}

/** As much as whoever asked would read. */
const MAX_TEXT_BYTES = 8 * 1024 * 1024

/** Runs in the page. */
async function askInPage(url: string, options: RequestInit, maxBytes: number): Promise<Answer> {
  const answer = await fetch(url, options)
  const chunks: Uint8Array<ArrayBuffer>[] = []
  let size = 0
  for (const reader = answer.body?.getReader(); reader; ) {
    const { value } = await reader.read()
    if (!value) break
    chunks.push(value)
    size += value.length
    if (size > maxBytes) throw new Error('the answer is too large')
  }
  return { status: answer.status, headers: [...answer.headers], body: await new Blob(chunks).text() }
}

/** Without its icon, which the browser would ask the site for. */
const EMPTY = Buffer.from('<link rel="icon" href="data:,">').toString('base64')

/** An empty document in the name of a site, for which the site is never asked. Its requests are that site's own. */
class SitePage {
  #page: Page
  #ready: Promise<unknown>
  #lastFailure = ''
  #idle?: NodeJS.Timeout
  isOpen = true

  constructor(partition: string, origin: string, userAgent: string | null) {
    this.#page = browserFor(partition).openPage(firstState())
    const { devtools } = this.#page
    devtools.on('close', () => this.close())
    devtools.on('Network.loadingFailed', ({ errorText }) => {
      this.#lastFailure = errorText
    })
    devtools.on('Fetch.requestPaused', ({ requestId }) => {
      const responseHeaders = [{ name: 'Content-Type', value: 'text/html' }]
      devtools.send('Fetch.fulfillRequest', { requestId, responseCode: 200, responseHeaders, body: EMPTY })
    })
    const { begun } = new WindowFrame(devtools, UNSEEN)
    this.#ready = this.#settle(origin, userAgent, begun)
    this.#ready.catch(() => this.close())
  }

  async #settle(origin: string, userAgent: string | null, begun?: Promise<unknown>): Promise<void> {
    const { devtools } = this.#page
    const arrived = new Promise<void>(resolve => {
      devtools.on('Page.frameNavigated', ({ frame }) => frame.url === `${origin}/` && resolve())
    })
    await Promise.all([
      begun,
      devtools.send('Page.enable'),
      devtools.send('Network.enable', { maxTotalBufferSize: 0, maxResourceBufferSize: 0 }),
      // One that the site has left here would answer in our place.
      devtools.send('Network.setBypassServiceWorker', { bypass: true }),
      devtools.send('Fetch.enable', { patterns: [{ resourceType: 'Document' }] }),
      userAgent && !hasScreen() && devtools.send('Network.setUserAgentOverride', { userAgent }),
    ])
    await devtools.send('Page.navigate', { url: `${origin}/` })
    await arrived
  }

  async ask(url: string, headers: Record<string, string>): Promise<Response> {
    clearTimeout(this.#idle)
    this.#idle = setTimeout(() => this.close(), IDLE_MS).unref()
    await this.#ready
    this.#lastFailure = ''
    const options: RequestInit = { headers, credentials: 'include', cache: 'no-store' }
    const { result, exceptionDetails } = await this.#page.devtools.send('Runtime.evaluate', {
      expression: `(${askInPage})(...${JSON.stringify([url, options, MAX_TEXT_BYTES])})`,
      awaitPromise: true,
      returnByValue: true,
    })
    // As Electron names it, and the page isn't told.
    if (exceptionDetails) throw new Error(this.#lastFailure || 'net::ERR_FAILED')
    const { body, ...answer }: Answer = result.value
    return new Response(body || null, answer)
  }

  close(): void {
    if (!this.isOpen) return
    this.isOpen = false
    clearTimeout(this.#idle)
    this.#page.close()
  }
}

/** What Electron's `session.fetch` does: the partition's browser asks, with its cookies and in its own words. */
export function createSessionFetch(partition: string) {
  const pages = new Map<string, SitePage>()

  function pageAt(origin: string, userAgent: string | null): SitePage {
    const last = pages.get(origin)
    if (last?.isOpen) return last
    const page = new SitePage(partition, origin, userAgent)
    pages.set(origin, page)
    return page
  }

  async function sessionFetch(address: string, { headers, signal }: RequestInit = {}): Promise<Response> {
    signal?.throwIfAborted()
    const named = new Headers(headers)
    const userAgent = named.get('user-agent')
    named.delete('user-agent')
    const page = pageAt(new URL(address).origin, userAgent)
    const aborted = Promise.withResolvers<never>()
    const abort = () => {
      // Nothing else ends a request that hangs.
      page.close()
      aborted.reject(signal?.reason)
    }
    signal?.addEventListener('abort', abort)
    try {
      return await Promise.race([page.ask(address, Object.fromEntries(named)), aborted.promise])
    } finally {
      signal?.removeEventListener('abort', abort)
    }
  }

  return {
    fetch: sessionFetch,
    close(): void {
      for (const page of pages.values()) page.close()
    },
  }
}
