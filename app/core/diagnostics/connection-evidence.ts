/*
 * Reduces an error and its nested causes to a short list of records made of listed words and
 * checked numbers. `captureEvidence` walks the causes breadth first, `evidenceOf` gathers raw
 * fields from one object, and `normalizeEvidence` decides what may stay. Free text from an error
 * therefore has no field to end up in.
 */
import { choice } from '#contracts/readers.ts'
import { causesOf, field, TRANSPORT_CODES } from './error-fields.ts'
import { DAY_MS, number } from './guards.ts'

const REASONS = [
  'unobserved',
  'transport',
  'http_error',
  'missing_cookies',
  'empty_payload',
  'rate_limit',
  'plan_required',
  'auth_failed',
  'offline',
  'lookup_failed',
] as const

type Reason = (typeof REASONS)[number]

/** One observed cause of a failure. It is for the report: no decision reads it. */
export interface ConnectionEvidence {
  reason: Reason
  httpStatus: number | null
  transport: (typeof TRANSPORT_CODES)[number] | null
  retryAfterMs: number | null
}

export const MAX_EVIDENCE = 8
/**
 * Limits the queue entries looked at, repeats and non-objects included, so that endless chains
 * stop. `MAX_EVIDENCE` limits the distinct results instead.
 */
const MAX_TAKEN = 16

/** By the `reason` of the client's signing errors. */
const REASON_OF_KIND = new Map<unknown, Reason>([
  ['Connect Error', 'transport'],
  ['Sign Error', 'http_error'],
  ['Empty Cookies', 'missing_cookies'],
  ['Empty Payload', 'empty_payload'],
  ['Rate Limited', 'rate_limit'],
  ['Premium Feature', 'plan_required'],
  ['Authenticated WS', 'auth_failed'],
])

const REASON_OF_TYPE = new Map<unknown, Reason>([
  ['SignatureRateLimitError', 'rate_limit'],
  ['PremiumFeatureError', 'plan_required'],
  ['AuthenticatedWebSocketConnectionError', 'auth_failed'],
  ['UserOfflineError', 'offline'],
  ['InvalidResponseCompositeError', 'lookup_failed'],
])

function isHttpStatus(value: unknown): value is number {
  // `Number.isInteger` converts nothing, so the text "503" is refused; the `Number` calls only
  // satisfy the type checker.
  return Number.isInteger(value) && Number(value) >= 100 && Number(value) <= 599
}

export function normalizeEvidence(value: unknown): ConnectionEvidence {
  const httpStatus = field(value, 'httpStatus')
  return {
    reason: choice(field(value, 'reason'), REASONS, 'unobserved'),
    httpStatus: isHttpStatus(httpStatus) ? httpStatus : null,
    transport: choice(field(value, 'transport'), TRANSPORT_CODES, null),
    retryAfterMs: number(field(value, 'retryAfterMs'), DAY_MS),
  }
}

function evidenceOf(error: object): ConnectionEvidence {
  // The error's own fields come before those of its response, and the first valid status wins. A
  // status of 0 on the error thus doesn't hide a 503 on the response.
  const statuses = [error, field(error, 'response')].flatMap(holder => [
    field(holder, 'status'),
    field(holder, 'statusCode'),
  ])
  // The stated reason outranks the type. The constructor's name helps where a subclass has kept
  // the inherited name "Error". What is gathered here is still unchecked.
  return normalizeEvidence({
    reason:
      REASON_OF_KIND.get(field(error, 'reason')) ??
      REASON_OF_TYPE.get(field(error, 'name')) ??
      REASON_OF_TYPE.get(field(error, 'constructor', 'name')),
    httpStatus: statuses.find(isHttpStatus),
    transport: field(error, 'code'),
    retryAfterMs: field(error, 'retryAfter'),
  })
}

/** Distinct causes stay side by side, so that one source's "offline" doesn't hide another's rate limit. */
export function captureEvidence(error: unknown): ConnectionEvidence[] {
  const distinct = new Map<string, ConnectionEvidence>()
  const visited = new Set<object>()
  const queue = [error]
  for (let taken = 0; taken < MAX_TAKEN && queue.length > 0; taken++) {
    const value = queue.shift()
    if (typeof value !== 'object' || value === null || visited.has(value)) continue
    visited.add(value)
    const evidence = evidenceOf(value)
    // `normalizeEvidence` builds its keys in one order, so equal evidence has equal text. Setting
    // a key again keeps its first position.
    distinct.set(JSON.stringify(evidence), evidence)
    queue.push(...causesOf(value))
  }
  return [...distinct.values()].slice(0, MAX_EVIDENCE)
}
