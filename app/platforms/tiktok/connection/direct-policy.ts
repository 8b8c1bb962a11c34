import type { DiagnosticCode } from '#contracts/diagnostic-codes.ts'
import { classifyConnectError, isConfirmedWsRefusal, isNetworkFailure } from '#core/diagnostics/classifier.ts'
import type { ConnectionHistory } from '#core/diagnostics/connection-history.ts'
import { RELAY_PREFERRED } from '../transports/live-connection.ts'
import { createRoomPace } from '../transports/room-pace.ts'
import { type NextStep, retry } from './next-step.ts'
import type { RelayPolicy } from './relay-policy.ts'

const REFUSAL_FLOOR = 2
/** The last is a 401 or 403, which is how TikTok usually turns a socket away. */
const REFUSALS: DiagnosticCode[] = ['ws_rejected', 'ws_timeout', 'ws_auth_failed']

interface DirectPolicyDeps {
  monotonicNow(): number
  history: Pick<ConnectionHistory, 'record'>
  relay: Pick<RelayPolicy, 'isEligible'>
}

export type DirectPolicy = ReturnType<typeof createDirectPolicy>

/** What follows when TikTok's own push socket fails: a wait, or the relay. */
export function createDirectPolicy({ monotonicNow, history, relay }: DirectPolicyDeps) {
  let refusalStreak = 0

  return {
    clearRefusals(): void {
      refusalStreak = 0
    },

    pace: createRoomPace({ monotonicNow }),

    connectFailed(error: unknown): NextStep {
      if (error instanceof Error && error.name === RELAY_PREFERRED) {
        return relay.isEligible() ? { step: 'relay', entry: 'preferred' } : retry('disconnected')
      }
      history.record('failure', { stage: 'connector_connect', error })
      const { code, retryAfterMs, detail } = classifyConnectError(error)
      if (code === 'not_live') return { step: 'watch' }

      console.error(`[TIKTOK] Failed to connect [${code}]: ${detail}`)
      refusalStreak = REFUSALS.includes(code) ? refusalStreak + 1 : 0
      const isRefused = isConfirmedWsRefusal(error) || refusalStreak >= REFUSAL_FLOOR
      if (!isRefused || !relay.isEligible())
        return retry(isNetworkFailure(error) ? 'network_unreachable' : code, { retryAfterMs })
      history.record('retry', { delayMs: 0, code })
      return { step: 'relay', entry: 'refused' }
    },

    socketClosed(): NextStep {
      history.record('failure', { stage: 'event_socket' })
      return retry('disconnected')
    },

    socketFailed(error: unknown): NextStep {
      history.record('failure', { stage: 'event_socket', error })
      const { code, retryAfterMs, detail } = classifyConnectError(error)
      console.error(`[TIKTOK] Connection error [${code}]: ${detail}`)
      return retry(code, { retryAfterMs })
    },
  }
}
