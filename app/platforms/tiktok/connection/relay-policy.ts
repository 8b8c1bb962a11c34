import type { DiagnosticCode } from '#contracts/diagnostic-codes.ts'
import type { ConnectionHistory } from '#core/diagnostics/connection-history.ts'
import type { ConnectionOutcome, OutcomeKind } from '../transports/outcome.ts'
import type { Account } from './account.ts'
import { type NextStep, type RelayEntry, retry } from './next-step.ts'
import type { SignKeys } from './sign-key.ts'
import type { TransportMemory } from './transport-memory.ts'

const FAILURE_FLOOR = 2
const AUTH_STRIKE_FLOOR = 2
const NOT_SEEN_FLOOR = 6

/** Every other kind is "managed_unavailable". */
const DIAGNOSTIC_CODE_OF: Partial<Record<OutcomeKind, DiagnosticCode>> = {
  inactive: 'disconnected',
  max_lifetime: 'disconnected',
  stale: 'disconnected',
  capacity: 'managed_capacity',
  invalid_auth: 'managed_auth',
  no_permission: 'managed_auth',
  invalid_options: 'managed_auth',
}

interface RelayPolicyDeps {
  account(): Account
  history: Pick<ConnectionHistory, 'record'>
  memory: TransportMemory
  signKeys: Pick<SignKeys, 'invalidate'>
}

export type RelayPolicy = ReturnType<typeof createRelayPolicy>

/** When the signing service's relay is used, given up until the stream ends, or given up for good. */
export function createRelayPolicy({ account, history, memory, signKeys }: RelayPolicyDeps) {
  let isBlocked = false
  let isSuspended = false
  /** The next attempt goes straight back to the relay. */
  let isResuming = false
  let failureStreak = 0
  let authStrikes = 0
  let notSeenStreak = 0

  function isEligible(): boolean {
    const { allowsRelay, session } = account()
    return allowsRelay && session !== null && !isBlocked && !isSuspended
  }

  /** A stream that has just begun reaches the relay later than TikTok. */
  function roomNotSeen(): NextStep {
    history.record('failure', { stage: 'connector_connect', code: 'managed_unavailable' })
    notSeenStreak += 1
    isSuspended = notSeenStreak >= NOT_SEEN_FLOOR
    const then = isSuspended ? ': using the direct connection' : ' yet: trying again'
    console.warn(`[TIKTOK] Managed connection does not see the room${then}`)
    return retry('managed_unavailable')
  }

  function failed(outcome: ConnectionOutcome, wasConnected: boolean): NextStep {
    const code = DIAGNOSTIC_CODE_OF[outcome.kind] ?? 'managed_unavailable'
    history.record('failure', { stage: wasConnected ? 'event_socket' : 'connector_connect', code })
    if (outcome.kind === 'invalid_auth') authStrikes += 1
    if (outcome.retry === 'backoff') failureStreak += 1

    if (outcome.retry === 'never' || authStrikes >= AUTH_STRIKE_FLOOR) {
      isBlocked = true
      memory.forget(account().openId)
      console.error(`[TIKTOK] Managed connection unavailable [${code}]: using the direct connection`)
    } else if (failureStreak >= FAILURE_FLOOR) {
      isSuspended = true
      console.error(
        `[TIKTOK] Managed connection failed ${failureStreak}x [${code}]: using the direct connection until the stream ends`,
      )
    } else {
      isResuming = true
      console.error(`[TIKTOK] Managed connection problem [${code}]`)
    }
    return retry(code, { immediate: outcome.retry === 'now' })
  }

  return {
    isEligible,
    isPreferred: () => isEligible() && memory.prefersRelay(account().openId),
    shouldResume: () => isResuming && isEligible(),

    /** Another transport is being tried, or the stream is over. */
    leave(): void {
      isResuming = false
    },

    started(): void {
      isResuming = true
    },

    connected(): void {
      failureStreak = 0
      authStrikes = 0
      memory.rememberRelay(account().openId)
    },

    clearSuspension(): void {
      isSuspended = false
      failureStreak = 0
      authStrikes = 0
      notSeenStreak = 0
    },

    ended(outcome: ConnectionOutcome, wasConnected: boolean, entry: RelayEntry): NextStep {
      isResuming = false
      if (outcome.refreshKey) signKeys.invalidate()
      if (outcome.retry !== 'watch') return failed(outcome, wasConnected)
      if (outcome.kind === 'stream_end') return { step: 'end-stream' }
      return wasConnected || entry === 'resume' ? { step: 'watch' } : roomNotSeen()
    },
  }
}
