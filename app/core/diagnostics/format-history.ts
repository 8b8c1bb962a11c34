/*
 * Turns a history snapshot into the text lines that the report prints, without changing or
 * filtering a value. `formatHistory` checks the version, then puts the fixed notes and counters
 * first, the metrics of this run next, the summaries of earlier runs after them and one line per
 * record last. The small helpers share one rule: what is null is printed as `unobserved`, so a
 * reader can tell "not seen" from zero.
 */
import type { ConnectionEvidence } from './connection-evidence.ts'
import type { HistorySnapshot } from './connection-history.ts'
import type { MetricsSummary } from './connection-metrics.ts'
import type { HistoryRecord, PreviousRun } from './history-record.ts'

/**
 * `??` and not `||`, since zero is an observation too: a delay of 0 has to print as 0.
 */
const observed = (value: string | number | null) => value ?? 'unobserved'

function metricsLines(metrics: MetricsSummary): string[] {
  // The keys of the metrics serve as labels, in the order in which the object holds them, so
  // renaming a metric changes the report.
  return Object.entries(metrics).map(([name, value]) => `${name}: ${observed(value)}`)
}

function previousRunLines({ at, appVersion, connectorVersion, metrics }: PreviousRun): string[] {
  return [
    `Previous checkpoint: ${at} app=${appVersion} connector=${connectorVersion}`,
    ...metricsLines(metrics).map(line => `  ${line}`),
  ]
}

function evidenceText({ reason, httpStatus, transport, retryAfterMs }: ConnectionEvidence): string {
  return [
    `reason=${reason}`,
    `http=${observed(httpStatus)}`,
    `transport=${observed(transport)}`,
    `providerCooldownMs=${observed(retryAfterMs)}`,
  ].join(' ')
}

/**
 * Without evidence the last part is an empty text, and joining leaves a space behind it. `trimEnd`
 * takes that off, so such a line ends at its delay.
 */
function recordLine(record: HistoryRecord): string {
  return [
    record.at,
    `app=${record.appVersion}`,
    `connector=${record.connectorVersion}`,
    `attempt=${record.attempt}`,
    record.event,
    `stage=${record.stage}`,
    `transport=${observed(record.transport)}`,
    `code=${observed(record.code)}`,
    `elapsedMs=${record.elapsedMs}`,
    `scheduledDelayMs=${observed(record.delayMs)}`,
    record.evidence.map(evidenceText).join(' | '),
  ]
    .join(' ')
    .trimEnd()
}

/** For a snapshot that this process made: its fields have been through the guards already. */
export function formatHistory(snapshot: HistorySnapshot | undefined): string[] {
  // The optional chaining lets one test catch both an absent snapshot and one of another version.
  if (snapshot?.schemaVersion !== 1) return ['Connection history unavailable.']
  return [
    'Passive connection history (local only)',
    'Transport observations; verified uptime is not yet measured.',
    'Not-connected time includes waiting for live; it is not a downtime measurement.',
    `Connector version: ${snapshot.connectorVersion}`,
    `History records dropped: ${snapshot.dropped}; storage failures: ${snapshot.storageFailures}`,
    `Previous summaries dropped (coverage lost): ${snapshot.droppedSummaries}`,
    `Previous process gap: ${snapshot.restartGap ? 'unobserved' : 'none recorded'}`,
    ...metricsLines(snapshot.metrics),
    ...snapshot.previousRuns.flatMap(previousRunLines),
    ...snapshot.records.map(recordLine),
  ]
}
