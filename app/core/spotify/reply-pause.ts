import type { Clock } from '../clock.ts'

/** The chat takes one reply for each viewer in this time, and drops any other. */
const REPLY_GAP_MS = 5000
/** The chat begins to count a little later than we do. */
const MARGIN_MS = 100

/**
 * A viewer's cooldown counts from their command, but the chat counts from our answer. So a quick answer to the next
 * command has to wait for as long as the one before it took. Answers the function that does so.
 */
export function createReplyPause({ monotonicNow, setTimeout }: Pick<Clock, 'monotonicNow' | 'setTimeout'>) {
  /** Oldest first. */
  const openAt = new Map<string, number>()

  return async function untilHeard(requester: string): Promise<void> {
    const waitMs = (openAt.get(requester) ?? 0) - monotonicNow()
    if (waitMs > 0) await new Promise<void>(resolve => void setTimeout(resolve, waitMs + MARGIN_MS).unref())
    for (const [other, time] of openAt) {
      if (time > monotonicNow()) break
      openAt.delete(other)
    }
    openAt.delete(requester)
    openAt.set(requester, monotonicNow() + REPLY_GAP_MS)
  }
}
