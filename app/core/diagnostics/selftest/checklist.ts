import {
  listSteps,
  MAX_BACKEND_REQUESTS,
  type Outcome,
  type ResultCode,
  type StepId,
  type StepState,
} from '#contracts/features/diagnostics.ts'

/** How a run ends. */
export interface Ending {
  verdict: Outcome
  /** What the steps that were not reached say. */
  rest: ResultCode
  eventSampleWaitMs?: number
}

export type Checklist = ReturnType<typeof createChecklist>

/** What one run has found so far, and how much it has asked of the backend. */
export function createChecklist(backendFetch: typeof fetch) {
  const outcomes = new Map<StepId, Outcome>()
  let backendRequests = 0

  const countedFetch: typeof fetch = async (input, init) => {
    if (backendRequests >= MAX_BACKEND_REQUESTS) throw new Error('backend-request-budget-exhausted')
    backendRequests++
    return backendFetch(input, init)
  }

  return {
    countedFetch,
    backendRequests: () => backendRequests,

    pass(id: StepId, code: ResultCode): void {
      outcomes.set(id, { state: 'pass', code })
    },

    skip(id: StepId, code: ResultCode): void {
      outcomes.set(id, { state: 'not_testable', code })
    },

    stop(
      id: StepId,
      state: StepState,
      code: Outcome['code'],
      rest: ResultCode = 'dependency_not_met',
    ): Ending {
      outcomes.set(id, { state, code })
      return { verdict: { state, code }, rest }
    },

    steps: ({ rest }: Ending) => listSteps(id => outcomes.get(id) ?? { state: 'not_testable', code: rest }),
  }
}
