/*
 * Holds one run's connection totals for one UTC day in a fixed shape, and rebuilds that shape from
 * untyped data. `normalizeSegment` settles identity and revisions, then leaves the rest to
 * `readContent`, which reads unusable counts as 0. Its result passes through `contentOf`, which
 * fixes the key order and drops fractions of a millisecond.
 */
import { type DiagnosticCode, isDiagnosticCode } from '#contracts/diagnostic-codes.ts'
import { isRecord, recordOf } from '#contracts/readers.ts'
import type { Duration } from './connection-metrics.ts'
import { DAY_MS, number, runIdOf, versionText } from './guards.ts'

/** What the connection did in one run on one UTC day. */
export interface SegmentContent extends Record<Duration, number> {
  runId: string
  day: string
  appVersion: string
  connectorVersion: string
  failuresByCode: Partial<Record<DiagnosticCode, number>>
  attempts: number
  socketOpens: number
  firstEvents: number
  streamEnds: number
}

export interface Segment extends SegmentContent {
  revision: number
  sentRevision: number
}

/**
 * `toISOString` writes UTC with the year first, so for four-digit years these ten characters also
 * sort by date as plain text. An invalid time throws a RangeError.
 */
export const dayOf = (time: number): string => new Date(time).toISOString().slice(0, 10)

/**
 * A fraction, NaN or a numeric string such as "3" fails the integer test and gives 0 without
 * reaching `number`.
 */
export function storedCount(value: unknown, max?: number): number {
  return Number.isInteger(value) ? (number(value, max) ?? 0) : 0
}

/** In a fixed order and in whole milliseconds, so that equal contents have equal texts. */
export function contentOf(segment: SegmentContent): SegmentContent {
  // Object keys are distinct, so the comparison needs no result for equal codes.
  const failures = Object.entries(segment.failuresByCode).sort(([a], [b]) => (a < b ? -1 : 1))
  return {
    runId: segment.runId,
    day: segment.day,
    appVersion: segment.appVersion,
    connectorVersion: segment.connectorVersion,
    failuresByCode: Object.fromEntries(failures),
    attempts: segment.attempts,
    socketOpens: segment.socketOpens,
    firstEvents: segment.firstEvents,
    streamEnds: segment.streamEnds,
    connectedMs: Math.floor(segment.connectedMs),
    notConnectedMs: Math.floor(segment.notConnectedMs),
    unknownMs: Math.floor(segment.unknownMs),
  }
}

/** Whatever `fields` lacks or holds in another form counts as 0. */
export function readContent(runId: string, day: string, fields: Record<string, unknown>): SegmentContent {
  const failures = Object.entries(recordOf(fields.failuresByCode))
    .filter(([code]) => isDiagnosticCode(code))
    .map(([code, count]) => [code, storedCount(count)])
  const stored = (name: Duration) => storedCount(fields[name], DAY_MS)
  const total = stored('connectedMs') + stored('notConnectedMs') + stored('unknownMs')
  // Scales the three durations down together when they add up to more than a day. With 20, 20 and
  // 8 hours the total is 48, so each is halved to 10, 10 and 4. A total within the day divides by
  // DAY_MS and leaves the values as they are.
  const withinDay = (name: Duration) => (stored(name) * DAY_MS) / Math.max(total, DAY_MS)
  return contentOf({
    runId,
    day,
    appVersion: versionText(fields.appVersion),
    connectorVersion: versionText(fields.connectorVersion),
    failuresByCode: Object.fromEntries(failures),
    attempts: storedCount(fields.attempts),
    socketOpens: storedCount(fields.socketOpens),
    firstEvents: storedCount(fields.firstEvents),
    streamEnds: storedCount(fields.streamEnds),
    connectedMs: withinDay('connectedMs'),
    notConnectedMs: withinDay('notConnectedMs'),
    unknownMs: withinDay('unknownMs'),
  })
}

export function normalizeSegment(value: unknown): Segment | undefined {
  if (!isRecord(value)) return undefined
  const { day } = value
  const runId = runIdOf(value.runId)
  const revision = storedCount(value.revision)
  // A missing or malformed revision was read as 0 above, so it is turned away here too.
  if (!runId || revision < 1 || typeof day !== 'string' || !/^\d{4}-\d\d-\d\d$/.test(day)) return undefined
  // Keeps `sentRevision` from exceeding `revision`: 7 sent of 5 becomes 5.
  const sentRevision = Math.min(storedCount(value.sentRevision), revision)
  return { ...readContent(runId, day, value), revision, sentRevision }
}
