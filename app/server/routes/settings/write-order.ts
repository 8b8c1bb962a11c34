import type { IncomingHttpHeaders } from 'node:http'
import { validationError } from '#contracts/settings/validation-error.ts'

const MAX_SETTINGS_WRITERS = 64
const SETTINGS_WRITER_TTL_MS = 30 * 60_000
const WRITER = /^[a-z0-9][a-z0-9-]{7,79}$/i
const REVISION = /^(0|[1-9]\d{0,9})$/

/** Which edit of which page a write carries. */
export interface WriteOrder {
  writer: string
  revision: number
}

/** Nothing when the page doesn't order its writes. */
export function parseSettingsWriteOrder(headers: IncomingHttpHeaders): WriteOrder | undefined {
  const writer = String(headers['x-zintra-settings-writer'] ?? '').trim()
  const revision = String(headers['x-zintra-settings-revision'] ?? '').trim()
  if (!writer && !revision) return undefined
  if (!WRITER.test(writer) || !REVISION.test(revision)) throw validationError('Invalid settings write order')
  return { writer, revision: Number(revision) }
}

/**
 * A page that saves in the background may have two writes on their way at once, and the older one may arrive last.
 * This remembers the latest revision of each page, so that it can be told apart.
 */
export function createWriterRevisions({ monotonicNow = () => performance.now() } = {}) {
  /** Oldest write first. */
  const writers = new Map<string, { revision: number; expiresAt: number }>()

  function forgetExpired(): void {
    for (const [writer, { expiresAt }] of writers) if (expiresAt <= monotonicNow()) writers.delete(writer)
  }

  return {
    isStale({ writer, revision }: WriteOrder): boolean {
      forgetExpired()
      const latest = writers.get(writer)
      return latest !== undefined && revision <= latest.revision
    },

    record({ writer, revision }: WriteOrder): void {
      forgetExpired()
      writers.delete(writer)
      for (const oldest of writers.keys()) {
        if (writers.size < MAX_SETTINGS_WRITERS) break
        writers.delete(oldest)
      }
      writers.set(writer, { revision, expiresAt: monotonicNow() + SETTINGS_WRITER_TTL_MS })
    },
  }
}
