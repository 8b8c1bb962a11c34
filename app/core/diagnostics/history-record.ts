/*
 * Rebuilds history records and summaries of earlier runs from values of unknown origin, field by
 * field, so that a field not named here is left behind. The lists of allowed words give both the
 * checks at run time and the types, and the record types are taken from what the normalizers
 * return. A new field or word therefore has to be added here first.
 */
import { isDiagnosticCode } from '#contracts/diagnostic-codes.ts'
import { choice, isRecord } from '#contracts/readers.ts'
import { MAX_EVIDENCE, normalizeEvidence } from './connection-evidence.ts'
import { normalizeMetrics } from './connection-metrics.ts'
import { field } from './error-fields.ts'
import { DAY_MS, listOf, number, runIdOf, versionText } from './guards.ts'

const EVENTS = [
  'attempt',
  'key_ready',
  'connector_start',
  'socket_open',
  'first_event',
  'failure',
  'retry',
  'stream_end',
  'restart_gap',
] as const
const STAGES = [
  'key_acquisition',
  'connector_connect',
  'event_socket',
  'event_delivery',
  'unobserved',
] as const
export const TRANSPORTS = ['direct', 'managed', 'page'] as const

export type HistoryEvent = (typeof EVENTS)[number]
export type HistoryStage = (typeof STAGES)[number]
export type Transport = (typeof TRANSPORTS)[number]
export type HistoryRecord = NonNullable<ReturnType<typeof normalizeRecord>>
export type PreviousRun = ReturnType<typeof normalizePreviousRun>

/**
 * The latest time that a `Date` can hold. Anything later would make an invalid date.
 */
const LAST_DATE_MS = 8_640_000_000_000_000

/**
 * The cast only satisfies the type of `includes`. The comparison is strict, so a value that is no
 * string simply fails.
 */
export function isHistoryEvent(value: unknown): value is HistoryEvent {
  return EVENTS.includes(value as HistoryEvent)
}

/** Closed sets and numbers only, so that no name, message or secret can get into a record. */
export function normalizeRecord(value: unknown) {
  // An unknown event discards the whole record, for the rest means nothing without it. A flaw in
  // another field costs that field alone.
  if (!isRecord(value) || !isHistoryEvent(value.event)) return undefined
  // Numbers out of range become null and are not clamped: a `delayMs` of 86_400_001 is lost, while
  // 1500.25 becomes 1500. Evidence is cut to its limit before it is normalized, so a huge list
  // costs no extra work.
  return {
    event: value.event,
    at: number(value.at, LAST_DATE_MS),
    sequence: number(value.sequence),
    run: runIdOf(value.run),
    appVersion: versionText(value.appVersion),
    connectorVersion: versionText(value.connectorVersion),
    code: isDiagnosticCode(value.code) ? value.code : null,
    attempt: number(value.attempt),
    elapsedMs: number(value.elapsedMs),
    stage: choice(value.stage, STAGES, 'unobserved'),
    delayMs: number(value.delayMs, DAY_MS),
    transport: choice(value.transport, TRANSPORTS, null),
    evidence: listOf(value.evidence).slice(0, MAX_EVIDENCE).map(normalizeEvidence),
  }
}

/**
 * Unlike a record, this always yields an object. Even null as input gives one, with null for `at`
 * and `unknown` for both versions.
 */
export function normalizePreviousRun(value: unknown) {
  return {
    at: number(field(value, 'at'), LAST_DATE_MS),
    appVersion: versionText(field(value, 'appVersion')),
    connectorVersion: versionText(field(value, 'connectorVersion')),
    metrics: normalizeMetrics(field(value, 'metrics')),
  }
}
