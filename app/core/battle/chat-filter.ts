import type { ChatCommentary } from '#contracts/settings/battle.ts'
import type { Line } from './exchange.ts'

/** Alerts come exactly as far apart as the shortest limit, and a timer may be a little early. */
const LEEWAY_MS = 250

/**
 * Which lines of one battle go into the room. One that comes too soon is left out rather than kept waiting, so chat
 * tells of the match that is on the screen; only notices and the champion never wait their turn.
 */
export function createChatFilter(monotonicNow: () => number) {
  let postedAt = Number.NEGATIVE_INFINITY

  return function admits({ kind }: Line, choice: ChatCommentary): boolean {
    if (!choice.enabled || kind === 'play') return false
    if (kind !== 'notice' && !choice[kind]) return false
    const isTooSoon = monotonicNow() - postedAt < choice.rateLimitMs - LEEWAY_MS
    if (isTooSoon && kind !== 'notice' && kind !== 'champion') return false
    postedAt = monotonicNow()
    return true
  }
}
