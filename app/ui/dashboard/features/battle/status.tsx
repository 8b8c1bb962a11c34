import { signal } from '@preact/signals'
import { useEffect } from 'preact/hooks'
import { ask } from '../../../shared/local-server.ts'
import { usePanel } from '../../frame/shown.ts'

const POLL_MS = 5000
const LABELS = { idle: 'Idle', joining: 'Joining', playing: 'In Progress' }

export const phase = signal<keyof typeof LABELS>('idle')
const secondsToNext = signal(0)
/** An answer that a later question or a cancel overtook is dropped. */
let revision = 0

export function showIdle(): void {
  revision++
  phase.value = 'idle'
}

export async function pollStatus(): Promise<void> {
  const asked = ++revision
  // The top bar tells when the server is away.
  const status = await ask('GET /battle-status').catch(() => undefined)
  if (!status || asked !== revision) return
  phase.value = status.phase === 'joining' || status.phase === 'playing' ? status.phase : 'idle'
  secondsToNext.value = Math.ceil(status.cooldownLeft / 1000)
}

/** Until then "!chat start" does nothing, and nobody in the room is told why. */
function label(): string {
  const seconds = secondsToNext.value
  if (phase.value !== 'idle' || seconds === 0) return LABELS[phase.value]
  return `Next battle in ${seconds > 60 ? `${Math.ceil(seconds / 60)} min` : `${seconds} s`}`
}

export function BattleStatus() {
  const { shown } = usePanel()
  useEffect(() => {
    if (!shown) return
    const poll = () => document.hidden || pollStatus()
    const timer = setInterval(poll, POLL_MS)
    document.addEventListener('visibilitychange', poll)
    void poll()
    return () => {
      clearInterval(timer)
      document.removeEventListener('visibilitychange', poll)
    }
  }, [shown])

  return (
    <span class="pill battle-status" role="status">
      <i id="battle-dot" class={phase.value} />
      <span id="battle-val">{label()}</span>
    </span>
  )
}
