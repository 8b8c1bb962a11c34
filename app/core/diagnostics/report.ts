/*
 * Composes the diagnostic report as one text from a page's payload, the app's version and, if
 * given, the connection history. The payload is normalized first, and every line is built from the
 * result. The joined text goes through the redaction as the last step, so the history lines are
 * covered too.
 */
import { isDiagnosticCode } from '#contracts/diagnostic-codes.ts'
import { normalizeDiagnosticReport } from '#contracts/features/diagnostics.ts'
import type { HistorySnapshot } from './connection-history.ts'
import { field } from './error-fields.ts'
import { formatHistory } from './format-history.ts'
import { versionText } from './guards.ts'
import type { Redaction } from './redaction.ts'

interface ReportOptions {
  redaction: Redaction
  appVersion: string
  /**
   * Searched for secrets and not printed.
   */
  settings: unknown
  connectionHistory?: HistorySnapshot
  now?: number
}

function timeText(time: number | null): string {
  // `toJSON` gives null for a date out of range, where `toISOString` would throw. So 9e15 ends up
  // as `unknown`, as do zero and null.
  return (time !== null && time > 0 && new Date(time).toJSON()) || 'unknown'
}

/** A text that is safe to post in public. The payload comes from a page, so none of it is taken as it stands. */
export function buildReport(payload: unknown, options: ReportOptions): string {
  const { redaction, appVersion, settings, connectionHistory, now } = options
  const { startedAt, completedAt, verdict, steps, meta } = normalizeDiagnosticReport(field(payload, 'report'))
  // Read beside the report and so not normalized with it. It is printed only if it is a known code
  // other than `unknown`.
  const observed = field(payload, 'lastObservedCode')
  const lines = [
    'Zintra TikTok Connection Diagnostic',
    '='.repeat(36),
    `Generated: ${timeText(now || Date.now())}`,
    `Run started: ${timeText(startedAt)}`,
    `Run completed: ${timeText(completedAt)}`,
    `App version: ${versionText(appVersion.trim())}`,
    `Verdict: ${verdict.state} (${verdict.code})`,
    `Last observed connection code: ${isDiagnosticCode(observed) && observed !== 'unknown' ? observed : 'none'}`,
    `Completed report reused: ${meta.reused ? 'yes' : 'no'}`,
    `Zintra backend requests: ${meta.backendRequests}/${meta.maxBackendRequests} maximum`,
    '',
    'Checks',
    '------',
    ...steps.map(({ state, label, code }) => `[${state.toUpperCase()}] ${label} — ${code}`),
    ...(connectionHistory ? ['', ...formatHistory(connectionHistory), ''] : []),
    `Event sample wait: ${meta.eventSampleWaitMs === null ? 'not measured' : `${meta.eventSampleWaitMs} ms`}`,
    '',
    'Privacy',
    '-------',
    'This report is generated locally. It excludes usernames, account identifiers,',
    'session values, OAuth tokens, signing keys, request URLs, headers, cookies,',
    'raw connector errors, and platform payloads.',
    '',
  ]
  // Has to come before the redaction below, which replaces just what is registered by then.
  redaction.registerSettingsSecrets(settings)
  return redaction.redactText(lines.join('\n'))
}
