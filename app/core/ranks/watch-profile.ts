import type { Clock } from '../clock.ts'
import { type Failure, judgePage, type Profile, READ_PAGE } from './profile.ts'

const READ_EVERY_MS = 500
const READ_LIMIT_MS = 30_000

/** Somebody else's page, in a browser that nobody sees. */
export interface ForeignPage {
  /** May fail or never answer while the page is on its way. */
  evaluate(script: string): Promise<unknown>
  close(): void
}

/** Reads the page until it is a profile or won't become one. It is closed in any case: on abort, at once. */
export function watchProfile(
  page: ForeignPage,
  signal: AbortSignal,
  clock: Clock,
): Promise<Profile | Failure | 'canceled'> {
  const { setTimeout, clearTimeout } = clock
  const { promise, resolve } = Promise.withResolvers<Profile | Failure | 'canceled'>()
  let standing: Failure = { reason: 'network' }
  let isOver = false
  let nextRead = setTimeout(read, READ_EVERY_MS)
  const limit = setTimeout(() => end(standing), READ_LIMIT_MS)

  function end(result: Profile | Failure | 'canceled'): void {
    if (isOver) return
    isOver = true
    clearTimeout(nextRead)
    clearTimeout(limit)
    resolve(result)
    page.close()
  }

  async function read(): Promise<void> {
    const answer = await page.evaluate(READ_PAGE).catch(() => undefined)
    if (isOver) return
    if (answer !== undefined) {
      const result = judgePage(answer)
      if (!('mayPass' in result)) return end(result)
      standing = result
    }
    nextRead = setTimeout(read, READ_EVERY_MS)
  }

  signal.addEventListener('abort', () => end('canceled'))
  return promise
}
