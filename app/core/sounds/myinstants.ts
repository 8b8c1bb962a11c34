import type { MyinstantsResult } from '#contracts/features/sound-library.ts'
import type { Clock } from '../clock.ts'
import { readUpTo } from '../read-up-to.ts'
import {
  isPlainlyNoAudio,
  MAX_AUDIO_BYTES,
  TOO_LARGE,
  TYPE_NOT_ALLOWED,
  validateContentType,
} from './audio-file.ts'
import {
  isNoResultsPage,
  MYINSTANTS_SEARCH_BASE,
  parseMyinstantsResults,
  siteUrl,
} from './myinstants-page.ts'

const MAX_SEARCH_HTML_BYTES = 2 * 1024 * 1024
const SEARCH_TIMEOUT_MS = 10_000
const DOWNLOAD_TIMEOUT_MS = 15_000
const MAX_REDIRECTS = 5
const REDIRECT_STATUSES = new Set([301, 302, 303, 307, 308])
const HEADERS = { 'user-agent': 'Zintra/1.0 local sound search' }

interface MyinstantsOptions extends Partial<Clock> {
  /** One that hands out a redirect which it has not followed. */
  fetch: typeof fetch
}

type Download = { bytes: Buffer } | { problem: string }

/** Both calls throw when the site fails, stalls or leads elsewhere. */
export function createMyinstants(options: MyinstantsOptions) {
  const { fetch, setTimeout = globalThis.setTimeout, clearTimeout = globalThis.clearTimeout } = options

  async function follow(address: string, signal: AbortSignal): Promise<Response> {
    let next = address
    for (let redirects = 0; redirects <= MAX_REDIRECTS; redirects++) {
      const response = await fetch(next, { headers: HEADERS, redirect: 'manual', signal })
      if (!REDIRECT_STATUSES.has(response.status)) return response
      const target = siteUrl(response.headers.get('location') ?? '', next)
      if (!target) throw new Error('redirected away from the site')
      next = target.href
    }
    throw new Error('redirected too often')
  }

  /** The time runs until the last byte of the body. */
  async function fetchWithTimeout(address: string, timeout: number, limit: number) {
    const abort = new AbortController()
    const timer = setTimeout(() => abort.abort(new Error('timed out')), timeout)
    try {
      const response = await follow(address, abort.signal)
      return { response, bytes: await readUpTo(response, limit) }
    } finally {
      clearTimeout(timer)
      // Lets go of bodies that we have not read.
      abort.abort()
    }
  }

  async function search(text: string): Promise<MyinstantsResult[]> {
    const address = `${MYINSTANTS_SEARCH_BASE}?name=${encodeURIComponent(text.toWellFormed())}`
    const { response, bytes } = await fetchWithTimeout(address, SEARCH_TIMEOUT_MS, MAX_SEARCH_HTML_BYTES)
    if (!bytes) throw new Error('the page is too large')
    const page = bytes.toString()
    if (response.status === 404 && isNoResultsPage(page)) return []
    if (!response.ok) throw new Error(`status ${response.status}`)
    const results = parseMyinstantsResults(page)
    if (results.length === 0 && !isNoResultsPage(page)) throw new Error('the page is not built as it was')
    return results
  }

  async function download(address: string): Promise<Download> {
    const { response, bytes } = await fetchWithTimeout(address, DOWNLOAD_TIMEOUT_MS, MAX_AUDIO_BYTES)
    if (!response.ok) throw new Error(`status ${response.status}`)
    if (!bytes) return { problem: TOO_LARGE }
    if (!validateContentType(response.headers.get('content-type') ?? '') || isPlainlyNoAudio(bytes)) {
      return { problem: TYPE_NOT_ALLOWED }
    }
    if (bytes.length === 0) throw new Error('the file is empty')
    return { bytes }
  }

  return { search, download }
}
