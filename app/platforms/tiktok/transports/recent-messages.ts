import type { LiveMessage } from './transport.ts'

const RECENT_IDS_MAX = 4096

/**
 * The ids of the latest messages, type by type: a new page repeats the last few chat lines, and in a busy room
 * thousands of likes have come since the oldest of them.
 */
export function createRecentMessages() {
  const idsByType = new Map<string, Set<unknown>>()

  /** Answers whether it was known already. One without an id never is. */
  function remember({ type, record: { msgId } }: LiveMessage): boolean {
    if (!msgId) return false
    const ids = idsByType.get(type) ?? new Set()
    if (ids.has(msgId)) return true
    idsByType.set(type, ids.add(msgId))
    if (ids.size > RECENT_IDS_MAX) ids.delete(ids.values().next().value)
    return false
  }

  return { remember }
}
