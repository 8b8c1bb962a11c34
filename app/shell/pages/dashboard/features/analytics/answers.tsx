import { signal } from '@preact/signals'
import type { ComponentChildren } from 'preact'
import { useEffect, useRef, useState } from 'preact/hooks'
import { DEFAULT_PERIOD, type Period } from '../../../../../contracts/features/analytics.ts'
import { EmptyState } from '../../../shared/controls/empty-state.tsx'
import { reasonOf } from '../../../shared/local-server.ts'
import { usePanel } from '../../frame/shown.ts'

export const period = signal<Period>(DEFAULT_PERIOD)

const round = signal(0)

/** Whatever is in sight asks again. */
export function refresh(): void {
  round.value += 1
}

interface Answer<Value> {
  value?: Value
  failure?: string
}

/**
 * Asks while the panel is in sight: at each `refresh`, and when the `question` changes. The last answer stays until
 * the next is there, so that nothing blinks and the focus stays where it is. A late one is ignored.
 */
export function useAnswer<Value>(load: () => Promise<Value>, question: unknown[] = []): Answer<Value> {
  const { shown } = usePanel()
  const [answer, setAnswer] = useState<Answer<Value>>({})
  const latest = useRef(0)
  useEffect(() => {
    const turn = ++latest.current
    if (!shown) return
    const take = (next: Answer<Value>) => turn === latest.current && setAnswer(next)
    load().then(
      value => take({ value }),
      error => take({ failure: reasonOf(error, 'Please try again.') }),
    )
  }, [shown, round.value, ...question])
  return answer
}

interface AnsweredProps<Value> {
  answer: Answer<Value>
  children(value: Value): ComponentChildren
}

export function Answered<Value>({ answer: { value, failure }, children }: AnsweredProps<Value>) {
  if (failure)
    return (
      <EmptyState state="failed" title="Your stats could not be loaded" text={failure} onRetry={refresh} />
    )
  if (value === undefined) return <EmptyState state="loading" title="Loading your stats…" />
  return <>{children(value)}</>
}
