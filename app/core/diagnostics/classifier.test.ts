/*
 * Pins down how connection errors become a diagnosis code, a log line and a list of evidence. The
 * cases mix the live client's own error classes with plain errors, strings and null, since callers
 * may hand over any of them. Small builders make the nested and throttled errors, and the tables
 * then check the code, the refusal flag, the waiting time and the absence of error text from the
 * result.
 */
import {
  AuthenticatedWebSocketConnectionError,
  ConnectTimeoutError,
  ErrorReason,
  InvalidResponseCompositeError,
  InvalidResponseError,
  InvalidUniqueIdError,
  PremiumFeatureError,
  SignAPIError,
  SignatureMissingTokensError,
  SignatureRateLimitError,
  UserOfflineError,
} from 'tiktok-live-connector'
import { expect, test } from 'vitest'
import { classifyConnectError, isConfirmedWsRefusal } from './classifier.ts'
import { captureEvidence, normalizeEvidence } from './connection-evidence.ts'

const routeId = 'fetchRoomIdRoute'
/**
 * `fields` can add a code or cause, or even replace the error's own name.
 */
const failing = (message: string, fields = {}) => Object.assign(new Error(message), fields)
/**
 * Nests several errors in one composite, as when more than one lookup source has failed.
 */
const lookup = (...requestErrs: Error[]) =>
  new InvalidResponseCompositeError({ routeId, requestErrs }, 'Failed to retrieve Room ID from all sources.')
/**
 * The header carries seconds, while the expected waits below are in milliseconds.
 */
const throttled = (seconds: number) =>
  new SignatureRateLimitError('', 'Slow down.', { headers: { 'retry-after': String(seconds) } })

// biome-ignore format: a table
test.each<[string, unknown, boolean?]>([
  ['handle_not_found', lookup(new Error('blocked'), new InvalidResponseError({ routeId }, 'API Error 19881007 (x)'))],
  ['handle_not_found', "That account doesn't exist"],
  ['handle_invalid', new InvalidUniqueIdError()],
  ['not_live', new UserOfflineError('')],
  ['not_live', { info: 'Error while connecting', exception: new UserOfflineError('') }],
  ['sign_rate_limited', { status: 429 }],
  ['sign_rate_limited', failing('Unexpected server response: 429')],
  ['sign_plan_required', new PremiumFeatureError('This key is not on the right plan.')],
  ['sign_key_refused', new SignAPIError(ErrorReason.SIGN_NOT_200, '', '', 'Unexpected sign server status 403.')],
  ['sign_server_error', new SignAPIError(ErrorReason.SIGN_NOT_200, '', '', 'Unexpected sign server status 503.')],
  ['sign_server_error', new SignatureMissingTokensError()],
  ['ws_auth_failed', new AuthenticatedWebSocketConnectionError()],
  ['ws_auth_failed', failing('Unexpected server response: 403')],
  ['ws_timeout', new ConnectTimeoutError('Timed out whilst connecting to WebSocket')],
  ['ws_timeout', failing('Opening handshake has timed out')],
  ['ws_timeout', failing('websocket connection failed', { cause: { code: 'ETIMEDOUT' } })],
  ['ws_rejected', failing('Unexpected server response: 200'), true],
  ['ws_rejected', failing('WebSocket connection failed: Unexpected server response: 404'), true],
  ['ws_rejected', failing('Unexpected server response: 502')],
  ['ws_rejected', failing('Unexpected server response: 404', { cause: { code: 'econnreset' } })],
  ['ws_rejected', failing('socket hang up', { code: 'ECONNRESET' })],
  ['unknown', lookup(failing('connect failed', { code: 'ECONNREFUSED' }))],
  ['unknown', 'status=429'],
  ['unknown', null],
])('%s: case %#', (code, error, isRefusal = false) => {
  expect(classifyConnectError(error).code).toBe(code)
  // Rows without a third value also assert that the error is no confirmed refusal. Statuses 200
  // and 404 count as one; 502 does not, being a server fault, nor does 404 beside a connection
  // reset, which points to the network.
  expect(isConfirmedWsRefusal(error)).toBe(isRefusal)
})

// The first row holds waits of 5 and 90 seconds next to an offline error and expects the longer,
// 90,000 ms. Ten days are cut to one day. A bare `retryAfter` field is already in milliseconds, so
// " 2.5 " gives 2, while exponent notation and negative numbers give no wait but still the same
// code.
test.each([
  [lookup(new UserOfflineError(''), throttled(5), throttled(90)), 90_000],
  [throttled(864_000), 86_400_000],
  [{ status: 429, retryAfter: ' 2.5 ' }, 2],
  [{ status: 429, retryAfter: '1e3' }, null],
  [{ status: 429, retryAfter: -5 }, null],
])('a rate limit wins over other causes, with its longest wait: case %#', (error, retryAfterMs) => {
  expect(classifyConnectError(error)).toMatchObject({ code: 'sign_rate_limited', retryAfterMs })
})

// An error's name may reach the log only if it is a recognised one, so the first row's altered
// name is left out while TypeError is shown. From the message, only the status or the transport
// code gets through, the latter in capitals.
test.each([
  [failing('sessionid=SECRET', { name: 'sessionid=SECRET' }), 'Unrecognized connection failure'],
  [new TypeError('SECRET'), 'Unrecognized connection failure (TypeError)'],
  [failing('websocket upgrade SECRET status 401'), 'TikTok rejected the WebSocket upgrade (HTTP 401)'],
  [failing('websocket upgrade SECRET epipe'), 'The WebSocket connection failed (EPIPE)'],
])('the line for the log holds no text of the error: case %#', (error, detail) => {
  expect(classifyConnectError(error).detail).toBe(detail)
})

test('hostile, circular and endless errors are read to an end', () => {
  const { proxy: revoked, revoke } = Proxy.revocable({}, {})
  // After this, reading a property of the proxy throws a TypeError.
  revoke()
  const circular = failing('round')
  circular.cause = circular
  // Each `cause` is a fresh proxy, so remembering visited objects can't end the walk; only a limit
  // on the number of steps can.
  const endless = (): object => new Proxy({}, { get: (_, key) => (key === 'cause' ? endless() : undefined) })
  for (const error of [revoked, { errors: revoked }, circular, endless()]) {
    expect(classifyConnectError(error).code).toBe('unknown')
    // However many objects were visited, their evidence is equally empty and collapses into one
    // entry.
    expect(captureEvidence(error)).toEqual([normalizeEvidence(null)])
  }
})

test('evidence keeps distinct causes side by side, and nothing but closed sets', () => {
  const refused = failing('SECRET', { code: 'ECONNREFUSED', response: { statusCode: 503 } })
  const none = { reason: 'unobserved', httpStatus: null, transport: null, retryAfterMs: null }
  // Two offline errors leave one entry. The composite comes first because the walk takes a parent
  // before its causes.
  expect(
    captureEvidence(lookup(new UserOfflineError(''), new UserOfflineError(''), throttled(9), refused)),
  ).toEqual([
    { ...none, reason: 'lookup_failed' },
    { ...none, reason: 'offline' },
    { ...none, reason: 'rate_limit', retryAfterMs: 9000 },
    { ...none, httpStatus: 503, transport: 'ECONNREFUSED' },
  ])
  // An unlisted reason, a status above 599 and a lower-case transport code each fall back
  // separately. Evidence needs the exact spelling, unlike the classifier, which ignores case here.
  expect(normalizeEvidence({ reason: 'weird', httpStatus: 700, transport: 'econnreset' })).toEqual(none)
})
