import type { ConnectionHistory } from '../../../core/diagnostics/connection-history.ts'
import type { ConnectionOutcome } from '../transports/outcome.ts'
import { type NextStep, retry } from './next-step.ts'

const PAGE_FAILURE_FLOOR = 2

interface PagePolicyDeps {
  history: Pick<ConnectionHistory, 'record'>
  /** Whether there is a signing key to be had, without which no other transport works. */
  hasFallback(): boolean
}

/** One page's share in the show. */
export interface PageRun {
  wasConnected: boolean
  /** As the room check said. False also when it could not tell. */
  isLive: boolean
}

export type PagePolicy = ReturnType<typeof createPagePolicy>

/** When the hidden live page is given up for the direct connection, and for how long. */
export function createPagePolicy({ history, hasFallback }: PagePolicyDeps) {
  let isBlocked = false
  let failureStreak = 0

  const keepsFailing = () => failureStreak >= PAGE_FAILURE_FLOOR
  const isSuspended = () => keepsFailing() && hasFallback()

  /** Never given up, so what is left is to say what is going on. */
  function tryAgain(outcome: ConnectionOutcome, { wasConnected, isLive }: PageRun): NextStep {
    const isPageMissing = outcome.kind === 'page_blocked' || (outcome.kind === 'page_lost' && !wasConnected)
    const code = isPageMissing
      ? 'page_unavailable'
      : wasConnected
        ? 'disconnected'
        : isLive
          ? 'ws_timeout'
          : 'room_unknown'
    history.record('failure', { stage: wasConnected ? 'event_socket' : 'connector_connect', code })
    failureStreak += 1
    console.error(`[TIKTOK] Live page problem [${code}]: retrying`)
    return retry(code, { immediate: outcome.retry === 'now', failures: failureStreak })
  }

  return {
    isOnlyWay: () => !hasFallback(),
    isAvailable: () => !hasFallback() || (!isBlocked && !isSuspended()),
    /** For want of another way it may be tried on and on, and still carry nothing. */
    isWorking: () => !isBlocked && !keepsFailing(),

    connected(): void {
      failureStreak = 0
    },

    clearSuspension(): void {
      failureStreak = 0
    },

    ended(outcome: ConnectionOutcome, run: PageRun): NextStep {
      if (outcome.kind === 'recycle') {
        console.log('[TIKTOK] Live page recycled: reconnecting')
        return retry(null, { immediate: true })
      }
      if (!hasFallback()) return tryAgain(outcome, run)
      const stage = run.wasConnected ? 'event_socket' : 'connector_connect'
      history.record('failure', { stage, code: 'disconnected' })

      if (outcome.retry === 'never') {
        isBlocked = true
        console.error('[TIKTOK] Live page unavailable: using the existing connection')
        return retry('disconnected', { immediate: true })
      }
      failureStreak += 1
      if (isSuspended()) {
        console.error(
          `[TIKTOK] Live page failed ${failureStreak}x: using the existing connection until the stream ends`,
        )
        return retry('disconnected', { immediate: true })
      }
      console.error('[TIKTOK] Live page problem: retrying')
      return retry('disconnected', { immediate: outcome.retry === 'now' })
    },
  }
}
