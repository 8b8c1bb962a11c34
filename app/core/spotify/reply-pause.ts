import { REPLY_COOLDOWN_MS } from '../chat-outbox/chat-outbox.ts'
import type { Clock } from '../clock.ts'

/** The chat begins to count a little later than we do. */
const MARGIN_MS = 100

/**
 * A viewer's cooldown counts from their command, but the chat counts from our answer. So a quick answer to the next
 * command has to wait for as long as the one before it took. Answers the function that does so.
 */
export function createReplyPause({ monotonicNow, setTimeout }: Pick<Clock, 'monotonicNow' | 'setTimeout'>) {
  const openAt = new Map<string, number>()

  return async function untilHeard(requester: string): Promise<void> {
    const now = monotonicNow()
    for (const [other, time] of openAt) if (time <= now) openAt.delete(other)
    const time = openAt.get(requester)
    const waitMs = time === undefined ? 0 : time - now + MARGIN_MS
    // Before the wait, or an answer that comes meanwhile would be given together with this one.
    openAt.set(requester, now + waitMs + REPLY_COOLDOWN_MS)
    if (waitMs > 0) await new Promise<void>(resolve => void setTimeout(resolve, waitMs).unref())
  }
}
