/** The one vocabulary of connection trouble. Only the signing service's codes begin with "sign_". */
const DIAGNOSTIC_CODES = Object.freeze({
  HANDLE_NOT_FOUND: 'handle_not_found',
  HANDLE_INVALID: 'handle_invalid',
  NOT_LIVE: 'not_live',
  WS_TIMEOUT: 'ws_timeout',
  WS_REJECTED: 'ws_rejected',
  WS_AUTH_FAILED: 'ws_auth_failed',
  SIGN_RATE_LIMITED: 'sign_rate_limited',
  SIGN_PLAN_REQUIRED: 'sign_plan_required',
  SIGN_KEY_REFUSED: 'sign_key_refused',
  SIGN_SERVER_ERROR: 'sign_server_error',
  SIGN_KEY_UNAVAILABLE: 'sign_key_unavailable',
  STREAM_ENDED: 'stream_ended',
  DISCONNECTED: 'disconnected',
  IDENTITY_PENDING: 'identity_pending',
  SESSION_PAIR_PENDING: 'session_pair_pending',
  MANAGED_UNAVAILABLE: 'managed_unavailable',
  MANAGED_CAPACITY: 'managed_capacity',
  MANAGED_AUTH: 'managed_auth',
  NETWORK_UNREACHABLE: 'network_unreachable',
  PAGE_UNAVAILABLE: 'page_unavailable',
  ROOM_UNKNOWN: 'room_unknown',
  UNKNOWN: 'unknown',
})

export type DiagnosticCode = (typeof DIAGNOSTIC_CODES)[keyof typeof DIAGNOSTIC_CODES]

const CODES = new Set<unknown>(Object.values(DIAGNOSTIC_CODES))

export function isDiagnosticCode(value: unknown): value is DiagnosticCode {
  return CODES.has(value)
}
