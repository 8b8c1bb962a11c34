import type { DiagnosticCode } from '#contracts/diagnostic-codes.ts'
import { TRANSPORT_CODES } from './error-fields.ts'
import { collectSignals, type ErrorSignal } from './error-signals.ts'

export interface Diagnosis {
  code: DiagnosticCode
  /** How long the signing service asked us to wait. */
  retryAfterMs: number | null
  /** For the log. Never holds the text of the error. */
  detail: string
}

interface Rule {
  code: DiagnosticCode
  detail: string
  /** Error types of the live client. */
  names?: string[]
  patterns: RegExp[]
}

/** The first that matches decides. A rate limit leads, so that its wait is honoured whatever else went wrong. */
const RULES: Rule[] = [
  {
    code: 'sign_rate_limited',
    detail: 'EulerStream rate limited connection signing',
    names: ['SignatureRateLimitError'],
    patterns: [/\b(rate limit(ed)?|too many connections)\b/i, /(^|\s)429(\s|$)/],
  },
  {
    code: 'handle_not_found',
    detail: 'TikTok reported user_not_found',
    patterns: [
      /\b(user[_ -]?not[_ -]?found|19881007)\b/i,
      /\b(user|account|handle) (does not|doesn.?t) exist\b/i,
    ],
  },
  {
    code: 'handle_invalid',
    detail: 'TikTok rejected the username format',
    names: ['InvalidUniqueIdError'],
    patterns: [/missing or invalid value for ['"]?uniqueid/i, /invalid (unique ?id|username|handle)/i],
  },
  {
    code: 'not_live',
    detail: 'TikTok reports the account is not live',
    names: ['UserOfflineError'],
    patterns: [
      /\b(offline|(not|isn.?t) online|not currently live|no active (live )?room)\b/i,
      /\b(user[_ -]?not[_ -]?live|live[_ -]?not[_ -]?found)\b/i,
    ],
  },
  {
    code: 'sign_plan_required',
    detail: 'The signing service plan does not allow this connection',
    names: ['PremiumFeatureError'],
    patterns: [/\b(premium feature|paid plan|requires? (a )?(business|premium) plan)\b/i, /(^|\s)402(\s|$)/],
  },
  {
    code: 'ws_auth_failed',
    detail: 'Authenticated WebSocket setup failed',
    names: ['AuthenticatedWebSocketConnectionError'],
    patterns: [/\b(authenticate_websocket|authenticated websocket)\b/i],
  },
  {
    code: 'sign_key_refused',
    detail: 'EulerStream refused the signing key',
    patterns: [/\bsign server status 40[13]\b/i],
  },
  {
    code: 'sign_server_error',
    detail: 'EulerStream could not authorize the live connection',
    names: ['SignAPIError', 'SignatureMissingTokensError'],
    patterns: [/\b(sign server|signature missing tokens)\b/i, /\[(sign|connect) error\]/i],
  },
  {
    code: 'ws_timeout',
    detail: 'The TikTok event socket did not respond',
    names: ['ConnectTimeoutError'],
    patterns: [
      /\b(websocket not responding|etimedout|opening handshake has timed out)\b/i,
      /\bwebsocket\b[^.]{0,80}\b(timed out|timeout)\b/i,
    ],
  },
]

/** The client hands on what its socket library says, which for a refusal is "Unexpected server response". */
const SOCKET_FAILURE = /\b(websocket (connection failed|upgrade)|unexpected server response)\b/i
const HTTP_STATUS = /(?:unexpected server response|http status|http|status)\s*[:=]?\s*(\d{3})\b/i
/** The system's names for it, and the browser's. */
const NO_NETWORK =
  /\b(ENOTFOUND|EAI_AGAIN|ENETDOWN|ENETUNREACH|EHOSTUNREACH|ERR_(NAME_NOT_RESOLVED|INTERNET_DISCONNECTED|ADDRESS_UNREACHABLE))\b/
const TRANSPORT_CODE = new RegExp(`\\b(${TRANSPORT_CODES.join('|')})\\b`, 'i')

function readChain(error: unknown) {
  const signals = collectSignals(error)
  const text = signals
    .flatMap(({ name, message, code, status }) => [name, message, code, status])
    .filter(Boolean)
    .join(' ')
  const status = HTTP_STATUS.exec(text)?.[1]
  const transport = signals
    .map(({ code, message }) => TRANSPORT_CODE.exec(`${code} ${message}`)?.[1]?.toUpperCase())
    .find(Boolean)
  return { signals, text, status: status ? Number(status) : null, transport }
}

type Chain = ReturnType<typeof readChain>

function matches({ names = [], patterns }: Rule, { signals, text }: Chain): boolean {
  return signals.some(({ name }) => names.includes(name)) || patterns.some(pattern => pattern.test(text))
}

function longestWait(signals: ErrorSignal[]): number | null {
  const waits = signals.flatMap(({ retryAfterMs }) => retryAfterMs ?? [])
  return waits.length > 0 ? Math.max(...waits) : null
}

/** Failed lookups and signing have error types of their own. Only the socket's system errors arrive bare. */
function isBareSystemError(signals: ErrorSignal[]): boolean {
  const [first] = signals
  return !!first && ['Error', 'AggregateError'].includes(first.name) && TRANSPORT_CODE.test(first.code)
}

function diagnoseSocket({ status, transport }: Chain): Diagnosis {
  if (status === 401 || status === 403) {
    const detail = `TikTok rejected the WebSocket upgrade (HTTP ${status})`
    return { code: 'ws_auth_failed', retryAfterMs: null, detail }
  }
  const detail = transport
    ? `The WebSocket connection failed (${transport})`
    : 'The WebSocket connection was rejected'
  return { code: 'ws_rejected', retryAfterMs: null, detail }
}

function diagnose(chain: Chain): Diagnosis {
  const rule = RULES.find(rule => matches(rule, chain))
  if (rule) {
    const retryAfterMs = rule.code === 'sign_rate_limited' ? longestWait(chain.signals) : null
    return { code: rule.code, retryAfterMs, detail: rule.detail }
  }
  if (SOCKET_FAILURE.test(chain.text) || isBareSystemError(chain.signals)) return diagnoseSocket(chain)

  const name = chain.signals.find(({ name }) => name && name !== 'Error')?.name
  const detail = `Unrecognized connection failure${name ? ` (${name})` : ''}`
  return { code: 'unknown', retryAfterMs: null, detail }
}

/** Takes anything that the live client throws or emits, and never throws itself. */
export function classifyConnectError(error: unknown): Diagnosis {
  return diagnose(readChain(error))
}

/** No name could be looked up, or no way led there: whoever was asked has heard nothing of it. */
export function isNetworkFailure(error: unknown): boolean {
  return collectSignals(error).some(({ code, message }) => NO_NETWORK.test(`${code} ${message}`))
}

/** TikTok itself answered the socket with a refusal: neither the network nor a server fault is to blame. */
export function isConfirmedWsRefusal(error: unknown): boolean {
  const chain = readChain(error)
  const wasAnswered = chain.status !== null && chain.status < 500 && !chain.transport
  return wasAnswered && diagnose(chain).code === 'ws_rejected'
}
