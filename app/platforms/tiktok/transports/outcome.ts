type Retry = 'backoff' | 'now' | 'never' | 'watch'

/** Every way in which a relay or live-page connection ends, and what its holder should do about it. */
const RETRIES = {
  closed: 'backoff',
  connect_timeout: 'backoff',
  stale: 'now',
  network: 'backoff',
  relay_error: 'backoff',
  stream_end: 'watch',
  inactive: 'now',
  invalid_options: 'never',
  invalid_auth: 'backoff',
  no_permission: 'never',
  not_live: 'watch',
  capacity: 'backoff',
  tiktok_closed: 'backoff',
  max_lifetime: 'now',
  fetch_error: 'backoff',
  room_info_error: 'backoff',
  unknown: 'backoff',
  page_lost: 'backoff',
  page_blocked: 'never',
  recycle: 'now',
} as const satisfies Record<string, Retry>

export type OutcomeKind = keyof typeof RETRIES

export interface ConnectionOutcome {
  kind: OutcomeKind
  retry: Retry
  resetSession: boolean
  /** The relay refused the signing key. */
  refreshKey: boolean
  /** The WebSocket close code that it stands for. */
  code: number | null
}

const CLOSE_OUTCOMES: Record<number, OutcomeKind> = {
  1000: 'closed',
  1011: 'relay_error',
  4005: 'stream_end',
  4006: 'inactive',
  4400: 'invalid_options',
  4401: 'invalid_auth',
  4403: 'no_permission',
  4404: 'not_live',
  4429: 'capacity',
  4500: 'tiktok_closed',
  4555: 'max_lifetime',
  4556: 'fetch_error',
  4557: 'room_info_error',
}

export function outcomeOf(kind: OutcomeKind, code: number | null = null): ConnectionOutcome {
  return {
    kind,
    retry: RETRIES[kind],
    resetSession: kind === 'stream_end',
    refreshKey: kind === 'invalid_auth',
    code,
  }
}

export function classifyClose(code: number): ConnectionOutcome {
  return outcomeOf(CLOSE_OUTCOMES[code] ?? 'unknown', code)
}

/** How the connect of a relay or live-page connection fails. */
export class TransportError extends Error {
  readonly outcome: ConnectionOutcome

  constructor(name: 'ManagedConnectError' | 'PageConnectError', outcome: ConnectionOutcome) {
    super(outcome.kind)
    this.name = name
    this.outcome = outcome
  }
}
