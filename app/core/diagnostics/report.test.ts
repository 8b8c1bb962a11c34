/*
 * Builds whole reports from hostile or odd input and compares the text. The first test feeds a
 * payload in which almost every field is wrong, the second plants secrets in the settings and
 * looks for them in the history section.
 */
import { expect, test } from 'vitest'
import { createHistory } from './connection-history.ts'
import { createRedaction } from './redaction.ts'
import { buildReport } from './report.ts'

/**
 * A function, because a redaction forgets nothing: a shared one would carry secrets from one test
 * into the next.
 */
const options = () => ({
  redaction: createRedaction(),
  appVersion: ' 1.2.3 ',
  settings: {},
  now: 1767607872345,
})

test('nothing that a page sends is printed as it stands', () => {
  // `completedAt` is beyond what a date can hold, the second `internet` loses to the first, and
  // `event_socket` comes 17th, too late to be read. The text `'1.9'` becomes 1, the text `'true'`
  // is not true, and a wait of 12,000 is capped at 8000.
  const report = {
    startedAt: 1767607870000,
    completedAt: 9e15,
    verdict: { state: 'SECRET', code: 'SECRET' },
    steps: [
      { id: 'internet', label: 'SECRET', state: 'pass', code: 'reachable' },
      { id: 'internet', state: 'fail' },
      { id: 'username', state: 'fail', code: 'SECRET' },
      ...Array(13).fill({ id: 'SECRET' }),
      { id: 'event_socket', state: 'pass' },
    ],
    meta: { backendRequests: '1.9', reused: 'true', eventSampleWaitMs: 12_000 },
  }
  expect(
    buildReport({ report, lastObservedCode: 'reachable' }, options()),
  ).toBe(`Zintra TikTok Connection Diagnostic
====================================
Generated: 2026-01-05T10:11:12.345Z
Run started: 2026-01-05T10:11:10.000Z
Run completed: unknown
App version: 1.2.3
Verdict: inconclusive (unknown)
Last observed connection code: none
Completed report reused: no
Zintra backend requests: 1/2 maximum

Checks
------
[PASS] Internet — reachable
[NOT_TESTABLE] TikTok reachable — not_run
[NOT_TESTABLE] TikTok login — not_run
[NOT_TESTABLE] Your signing key — not_run
[FAIL] Your username — unknown
[NOT_TESTABLE] Stream room lookup — not_run
[NOT_TESTABLE] Stream authorisation — not_run
[NOT_TESTABLE] Event socket opened — not_run
[NOT_TESTABLE] Live event received — not_run
Event sample wait: 8000 ms

Privacy
-------
This report is generated locally. It excludes usernames, account identifiers,
session values, OAuth tokens, signing keys, request URLs, headers, cookies,
raw connector errors, and platform payloads.
`)
})

test('a secret of the settings is replaced wherever it stands', () => {
  const connectionHistory = createHistory({ connectorVersion: 'abcdefgh' }).snapshot()
  const settings = {
    twitch: { oauthToken: 'abcd' },
    deep: { er: { APIKEY: ' abcdef ' } },
    tiktokSessionId: 'run',
  }
  // Both `abcd` and `abcdef` match the version `abcdefgh`. Replacing the longer first leaves `gh`,
  // the other order would leave `efgh`.
  const text = buildReport(null, { ...options(), settings, connectionHistory })
  expect(text).toContain('Connector version: [REDACTED]gh\n')
  // Too short to be one, and replacing it would ruin the report.
  expect(text).toContain('not_run')
})
