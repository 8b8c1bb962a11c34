import { type DiagnosticCode, isDiagnosticCode } from '../diagnostic-codes.ts'
import { choice, readNumber, recordOf } from '../readers.ts'

/** The checks of the self-test, in their order. The last four need a stream that is live. */
const STEP_LABELS = {
  internet: 'Internet',
  tiktok_reachable: 'TikTok reachable',
  tiktok_login: 'TikTok login',
  signing_key: 'Your signing key',
  username: 'Your username',
  live_stream: 'Stream room lookup',
  stream_authorization: 'Stream authorisation',
  event_socket: 'Event socket opened',
  event_delivery: 'Live event received',
}

const STEP_STATES = ['pass', 'fail', 'not_testable', 'inconclusive'] as const

const RESULT_CODES = [
  'reachable',
  'reachable_via_dependency',
  'ready',
  'key_ready',
  'manual_key_ready',
  'resolved',
  'room_resolved',
  'authorized',
  'websocket_open',
  'not_run',
  'dependency_not_met',
  'login_required',
  'username_required',
  'event_received',
  'event_sample_timeout',
  'live_stream_required',
  'settings_unavailable',
  'internet_timeout',
  'internet_unreachable',
  'tiktok_timeout',
  'tiktok_unreachable',
  'username_probe_timeout',
  'all_checks_passed',
  // Only while there is no backend: then a login or a key is enough, and the other isn't missing.
  'own_key_in_use',
  'live_page_in_use',
] as const

export const MAX_BACKEND_REQUESTS = 2
export const EVENT_SAMPLE_TIMEOUT_MS = 8000

export type StepId = keyof typeof STEP_LABELS
export type StepState = (typeof STEP_STATES)[number]
export type ResultCode = (typeof RESULT_CODES)[number]

export interface Outcome {
  state: StepState
  code: DiagnosticCode | ResultCode
}

export interface SelfTestStep extends Outcome {
  id: StepId
  label: string
}

export interface SelfTestResult {
  status: 'complete'
  startedAt: number | null
  completedAt: number | null
  /** Of the step that ended the run. */
  verdict: Outcome
  steps: SelfTestStep[]
  meta: {
    backendRequests: number
    maxBackendRequests: number
    /** An earlier result, answered again. */
    reused: boolean
    eventSampleWaitMs: number | null
    cooldownMs?: number
    cooldownRemainingMs?: number
  }
}

/** What the connection can go by beside a login. The key itself never reaches a page. */
export interface ConnectionSetup {
  hasOwnKey: boolean
  hasBackend: boolean
}

export interface DiagnosticsApi {
  'POST /diagnostics/run': () => SelfTestResult
  'GET /diagnostics/setup': () => ConnectionSetup
}

export interface ReportRequest {
  report: SelfTestResult
  /** What the main connection reported when the check began. */
  lastObservedCode: DiagnosticCode | ''
}

export type ReportAnswer = { status: 'ok'; filename: string } | { status: 'canceled' | 'busy' | 'error' }

/** All nine; those without an outcome have not run. */
export function listSteps(outcomeOf: (id: StepId) => Outcome | undefined): SelfTestStep[] {
  return (Object.keys(STEP_LABELS) as StepId[]).map(id => ({
    id,
    label: STEP_LABELS[id],
    ...(outcomeOf(id) ?? { state: 'not_testable', code: 'not_run' }),
  }))
}

function readOutcome(value: unknown): Outcome {
  const { state, code } = recordOf(value)
  return {
    state: choice(state, STEP_STATES, 'inconclusive'),
    code: isDiagnosticCode(code) ? code : choice(code, RESULT_CODES, 'unknown'),
  }
}

function readCount(value: unknown, max: number): number | null {
  const isWritten = typeof value === 'number' || (typeof value === 'string' && value.trim() !== '')
  const number = isWritten ? readNumber(value) : undefined
  return number === undefined ? null : Math.min(max, Math.max(0, Math.floor(number)))
}

const readTime = (value: unknown) => (typeof value === 'number' && Number.isFinite(value) ? value : null)

/** Rebuilds every field from closed sets and numbers, so that no text of the sender's survives. */
export function normalizeDiagnosticReport(value: unknown): SelfTestResult {
  const report = recordOf(value)
  const meta = recordOf(report.meta)
  const steps: unknown[] = Array.isArray(report.steps) ? report.steps.slice(0, 16) : []
  return {
    status: 'complete',
    startedAt: readTime(report.startedAt),
    completedAt: readTime(report.completedAt),
    verdict: readOutcome(report.verdict),
    steps: listSteps(id => {
      const step = steps.find(step => recordOf(step).id === id)
      return step ? readOutcome(step) : undefined
    }),
    meta: {
      backendRequests: readCount(meta.backendRequests, MAX_BACKEND_REQUESTS) ?? 0,
      maxBackendRequests: MAX_BACKEND_REQUESTS,
      reused: meta.reused === true,
      eventSampleWaitMs: readCount(meta.eventSampleWaitMs, EVENT_SAMPLE_TIMEOUT_MS),
    },
  }
}
