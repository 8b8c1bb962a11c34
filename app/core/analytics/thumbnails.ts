import { isIP } from 'node:net'
import { readUpTo } from '../read-up-to.ts'
import type { EntryViewer } from './entries.ts'

export const MAX_PICTURE_BYTES = 1024 * 1024
const MAX_RUNNING = 2
const MAX_WAITING = 200
const FETCH_LIMIT_MS = 5000
const HOME_NETWORK_NAME = /^[^.]*$|\.(localhost|local|internal|lan|home|arpa)$/

/** From a picture's bytes to a small JPEG. */
export type EncodeThumbnail = (picture: Uint8Array) => Promise<Uint8Array>

interface ThumbnailDeps {
  fetch: typeof fetch
  encode: EncodeThumbnail
  save(viewerId: string, jpeg: Uint8Array): Promise<unknown>
}

/** A public name that leads into the home network gets no further than its missing certificate. */
function isPublicAddress(address: string): boolean {
  const url = URL.parse(address)
  if (url?.protocol !== 'https:' || url.username || url.port) return false
  const host = url.hostname.replace(/\.+$/, '')
  return !isIP(host) && !HOME_NETWORK_NAME.test(host)
}

/** The platform's addresses of avatars expire, so we keep a small copy. A viewer gets one try a stream. */
export function createThumbnails({ fetch, encode, save }: ThumbnailDeps) {
  const waiting = new Map<string, string>()
  const running = new Map<string, AbortController>()
  const tried = new Set<string>()
  let triedInRoom = ''
  let hasWarned = false

  async function make(id: string, address: string, canceled: AbortSignal): Promise<void> {
    const signal = AbortSignal.any([canceled, AbortSignal.timeout(FETCH_LIMIT_MS)])
    const response = await fetch(address, { redirect: 'error', signal })
    const picture = response.ok && (await readUpTo(response, MAX_PICTURE_BYTES))
    if (!picture) throw new Error('No picture, or too large a one')
    const jpeg = await encode(picture)
    if (!canceled.aborted) await save(id, jpeg)
  }

  function warnOnce(): void {
    if (!hasWarned) console.warn('[analytics] An avatar could not be kept. Such viewers show an initial.')
    hasWarned = true
  }

  function runNext(): void {
    for (const [id, address] of waiting) {
      if (running.size >= MAX_RUNNING) return
      waiting.delete(id)
      const job = new AbortController()
      running.set(id, job)
      make(id, address, job.signal)
        .catch(() => job.signal.aborted || warnOnce())
        .finally(() => {
          // Lets go of a body that was not read.
          job.abort()
          running.delete(id)
          runNext()
        })
    }
  }

  return {
    request(room: string, { id, avatarUrl }: EntryViewer): void {
      if (room !== triedInRoom) tried.clear()
      triedInRoom = room
      if (tried.has(id) || running.has(id) || waiting.size >= MAX_WAITING || !isPublicAddress(avatarUrl))
        return
      tried.add(id)
      waiting.set(id, avatarUrl)
      runNext()
    },

    cancel(id: string): void {
      waiting.delete(id)
      running.get(id)?.abort()
    },

    cancelAll(): void {
      waiting.clear()
      tried.clear()
      for (const job of running.values()) job.abort()
    },
  }
}
