import { MAX_BACKEND_REQUESTS, type SelfTestResult } from '#contracts/features/diagnostics.ts'
import { createChecklist } from './checklist.ts'
import type { SelfTestDeps } from './deps.ts'
import { runChecks } from './setup-checks.ts'

const COOLDOWN_MS = 60_000

/** Says why the feed doesn't work. Callers share a run, and for a minute its result: signing is rationed. */
export function createSelfTest(deps: SelfTestDeps) {
  let inFlight: Promise<SelfTestResult> | undefined
  let last: { result: SelfTestResult; at: number; mainSignal: string } | undefined
  /** What was found with another username, key or sign-in says nothing any more. */
  let askedWith = ''

  async function runFresh(): Promise<SelfTestResult> {
    const startedAt = deps.wallNow()
    const list = createChecklist(deps.backendFetch)
    const ending = await runChecks(deps, list)
    const completedAt = deps.wallNow()
    const result: SelfTestResult = {
      status: 'complete',
      startedAt,
      completedAt,
      verdict: ending.verdict,
      steps: list.steps(ending),
      meta: {
        backendRequests: list.backendRequests(),
        maxBackendRequests: MAX_BACKEND_REQUESTS,
        reused: false,
        cooldownMs: COOLDOWN_MS,
        eventSampleWaitMs: ending.eventSampleWaitMs ?? null,
      },
    }
    return result
  }

  function recentResult(): SelfTestResult | undefined {
    if (last?.mainSignal !== deps.mainSignal()) return undefined
    const age = deps.wallNow() - last.at
    // Negative after the clock was set back, which must not freeze the check until it has caught up.
    if (age < 0 || age >= COOLDOWN_MS) return undefined
    const meta = { ...last.result.meta, reused: true, cooldownRemainingMs: COOLDOWN_MS - age }
    return { ...last.result, meta }
  }

  return {
    async run(): Promise<SelfTestResult> {
      const account = JSON.stringify(deps.readAccount())
      if (account !== askedWith) {
        askedWith = account
        inFlight = undefined
        last = undefined
      }
      const recent = recentResult()
      if (recent) return recent
      if (inFlight) return inFlight
      const mainSignal = deps.mainSignal()
      const running = runFresh()
      inFlight = running
      try {
        const result = await running
        if (inFlight === running) last = { result, at: deps.wallNow(), mainSignal }
        return result
      } finally {
        if (inFlight === running) inFlight = undefined
      }
    },
  }
}
