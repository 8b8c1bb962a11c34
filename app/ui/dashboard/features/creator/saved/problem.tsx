import { useState } from 'preact/hooks'
import { Button } from '../../../../shared/controls/button.tsx'
import { failureText } from './in-turn.ts'
import { discardChange, patchSavedItem, pending } from './pending.ts'

interface ProblemProps {
  text: string
  onRetry?(): void
  onCancel?(): void
}

function bringIntoView(element: HTMLElement | null): void {
  element?.scrollIntoView({ block: 'nearest' })
}

/** A write that failed. It stays until it is dealt with. */
export function Problem({ text, onRetry, onCancel }: ProblemProps) {
  return (
    <div ref={bringIntoView} class="creator-problem row">
      <p role="alert">{text}</p>
      {onRetry && (
        <Button small onClick={onRetry}>
          Try again
        </Button>
      )}
      {onCancel && (
        <Button small onClick={onCancel}>
          Cancel
        </Button>
      )}
    </div>
  )
}

/** Tells of an item's change that the server has not taken. */
export function PendingProblem({ id, onDiscard }: { id: string; onDiscard?(): void }) {
  const entry = pending.value.get(id)
  if (!entry?.failure) return null
  function discard() {
    discardChange(id)
    onDiscard?.()
  }
  return (
    <Problem
      text={`${entry.change.isDeletion ? 'Not deleted' : 'Not saved'}: ${entry.failure}`}
      onRetry={() => patchSavedItem(id)}
      onCancel={discard}
    />
  )
}

/** Runs the writes of one card or head, and keeps the last one that failed. */
export function useAttempt() {
  const [isBusy, setIsBusy] = useState(false)
  const [problem, setProblem] = useState<ProblemProps>()

  async function attempt(write: () => Promise<unknown>, unanswered = 'Zintra could not finish that.') {
    setIsBusy(true)
    setProblem(undefined)
    try {
      await write()
    } catch (error) {
      setProblem({
        text: failureText(error, unanswered),
        onRetry: () => attempt(write, unanswered),
        onCancel: () => setProblem(undefined),
      })
    }
    setIsBusy(false)
  }

  return {
    attempt,
    isBusy,
    problem: problem && <Problem {...problem} />,
    forget: () => setProblem(undefined),
  }
}
