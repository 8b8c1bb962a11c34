import { type DiagnosticCode, isDiagnosticCode } from '#contracts/diagnostic-codes.ts'
import type {
  ConnectionSetup,
  Outcome,
  ResultCode,
  SelfTestResult,
  SelfTestStep,
} from '#contracts/features/diagnostics.ts'
import { getTikTokDiagnosticCopy } from '../code-copy.ts'
import { login, username } from '../status.ts'

const DIAGNOSTIC_RESULT_COPY: Record<ResultCode, string> = {
  reachable: 'Reached successfully.',
  reachable_via_dependency: 'Internet access confirmed through a service Zintra uses.',
  ready: 'TikTok login is ready.',
  key_ready: 'Your Zintra signing key is ready.',
  manual_key_ready: 'Your local signing key is ready.',
  resolved: 'TikTok found your username.',
  room_resolved: 'A stream room was found. This does not confirm the stream is live.',
  authorized: 'The event stream was authorised.',
  websocket_open: 'TikTok opened the event connection.',
  event_received: 'A post-connection TikTok event arrived.',
  event_sample_timeout: 'No live event arrived during the short sample. Event delivery is unverified.',
  not_run: 'Waiting for you to run the check.',
  dependency_not_met: 'Waiting on an earlier check.',
  login_required: 'Finish TikTok login to continue.',
  username_required: 'Add your TikTok username to continue.',
  live_stream_required: 'Go live to test this step.',
  settings_unavailable: 'Zintra could not read local settings.',
  internet_timeout: 'The internet check timed out.',
  internet_unreachable: 'Zintra could not reach the internet.',
  tiktok_timeout: 'TikTok did not answer in time.',
  tiktok_unreachable: 'TikTok could not be reached confidently.',
  username_probe_timeout: 'TikTok did not finish checking the username.',
  all_checks_passed: 'Every available check passed.',
  own_key_in_use: 'Not needed: your own signing key connects without a login.',
  live_page_in_use: 'Not needed: Zintra reads your stream through your TikTok login.',
}

const VERDICTS: Partial<Record<Outcome['code'], string>> = {
  event_sample_timeout:
    'The diagnostic socket opened, but no live event arrived during the short sample. Event delivery is unverified; this does not confirm the main connection is healthy.',
  not_live:
    'Your setup checks passed. Go live when you are ready, then run this again to test the final four steps.',
  identity_pending:
    'Finish connecting TikTok, then run the diagnostic again. Nothing has been marked as broken.',
  live_page_in_use:
    'Your setup checks passed and your stream was found. Zintra reads it through your TikTok login, which this check leaves alone: the TikTok status shows whether events arrive.',
}

const HIDDEN_STREAM = 'If you are live already, sign in to TikTok: it hides some streams from strangers.'

/** A key proves nothing until it has been tried, which takes a live stream. */
function ownKeyDetail(steps: SelfTestStep[]): string {
  const state = steps.find(({ id }) => id === 'stream_authorization')?.state
  if (state === 'pass') return DIAGNOSTIC_RESULT_COPY.manual_key_ready
  return state === 'not_testable'
    ? 'Your own signing key is saved, but not tried yet: that takes a live stream.'
    : 'Your own signing key is saved.'
}

/** The check has one code for a username that is wrong and for one that is missing. */
const sentenceOf = (code: DiagnosticCode, setup: ConnectionSetup) =>
  code === 'handle_invalid' && !username.value
    ? DIAGNOSTIC_RESULT_COPY.username_required
    : getTikTokDiagnosticCopy(code, setup, login.value.connected).sentence

export function diagnosticStepDetail(
  { id, code }: SelfTestStep,
  report: SelfTestResult | undefined,
  setup: ConnectionSetup,
): string {
  const waitMs = report?.meta.eventSampleWaitMs ?? null
  if (id === 'event_delivery' && code === 'event_received' && waitMs !== null) {
    return `A post-connection TikTok event arrived after ${waitMs} ms.`
  }
  if (id === 'event_delivery' && code === 'event_sample_timeout') {
    return 'The event socket opened, but no live event arrived during the short sample. Event delivery is unverified.'
  }
  if (code === 'manual_key_ready' && report) return ownKeyDetail(report.steps)
  if (code === 'not_live') return 'TikTok reported the stream as offline. Live-event checks could not run.'
  return isDiagnosticCode(code) ? sentenceOf(code, setup) : DIAGNOSTIC_RESULT_COPY[code]
}

export function diagnosticVerdictCopy({ state, code }: Outcome, setup: ConnectionSetup): string {
  if (state === 'pass') {
    return 'Everything Zintra could test looks healthy. The event socket opened and a live event arrived.'
  }
  if (code === 'not_live' && setup.hasOwnKey && !login.value.connected)
    return `${VERDICTS[code]} ${HIDDEN_STREAM}`
  if (VERDICTS[code]) return VERDICTS[code]
  if (isDiagnosticCode(code)) return sentenceOf(code, setup)
  return state === 'inconclusive'
    ? "Zintra couldn't get a confident answer. Try once more, or save the report for support."
    : 'The check stopped at the first problem. Review the highlighted step below.'
}

export function diagnosticComparisonCopy(verdict: Outcome, observed: DiagnosticCode | ''): string {
  if (!observed) return ''
  const isSame =
    verdict.code === observed || (observed === 'network_unreachable' && verdict.code.endsWith('_unreachable'))
  if (isSame) return 'The manual check saw the same issue as the live connection signal.'
  if (verdict.state === 'pass') {
    return 'The separate manual connection received an event during this sample. This does not replace the main connection status.'
  }
  return `Main connection signal at check start: ${observed}. Separate manual check: ${verdict.code}. These observations do not establish why the results differ; the saved report includes both codes.`
}
