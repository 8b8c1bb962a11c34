import { useEffect, useState } from 'preact/hooks'
import type { WebhookStatus } from '#contracts/features/creator.ts'

export type TestOutcome = 'ok' | 'blocked' | 'err'
export type TestState = 'idle' | 'firing' | TestOutcome

const OUTCOME_MS = 2500

export function outcomeOf({ state }: WebhookStatus): TestOutcome {
  if (state === 'sent') return 'ok'
  return state === 'blocked' ? 'blocked' : 'err'
}

/** The state of a Test button, which shows its outcome for a moment. */
export function useTest(fire: () => Promise<TestOutcome>) {
  const [state, setState] = useState<TestState>('idle')
  useEffect(() => {
    if (state === 'idle' || state === 'firing') return
    const timer = setTimeout(() => setState('idle'), OUTCOME_MS)
    return () => clearTimeout(timer)
  }, [state])

  async function run(): Promise<void> {
    setState('firing')
    try {
      setState(await fire())
    } catch (error) {
      console.warn('The test could not be made:', error)
      setState('err')
    }
  }

  return { state, run }
}
