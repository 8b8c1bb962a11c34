import { signal } from '@preact/signals'
import { MAX_START_SECONDS } from '#contracts/features/timer.ts'
import { clamp } from '#contracts/readers.ts'
import { Button } from '../../../shared/controls/button.tsx'
import { MinutesField } from '../../../shared/controls/minutes-field.tsx'
import { toast } from '../../../shared/controls/toast.ts'
import { ask, requireOk } from '../../../shared/local-server.ts'
import { askForPausedTime } from '../../../shared/paused-timer.ts'
import { loadState, pausedSeconds, startSeconds } from './state.ts'

const SAVE_DELAY_MS = 400
const COMMIT_KEYS = ['Enter', 'ArrowUp', 'ArrowDown']

/** What the field holds and the timer doesn't know yet. */
const edited = signal<number | undefined>(undefined)
let waiting: number | undefined
let lastSave = Promise.resolve()

async function send(seconds: number): Promise<void> {
  const left = pausedSeconds.value
  if (left !== undefined && !(await askForPausedTime(left, seconds))) return
  try {
    requireOk(await ask('POST /timer/set-start', { seconds }))
    toast('Timer start value saved', 'success')
  } catch {
    toast('Could not save start value', 'error')
  }
  // The push may come after the answer, and the field would show its old value in between.
  await loadState()
}

async function save(): Promise<void> {
  const seconds = edited.value
  if (seconds !== undefined && seconds !== startSeconds.value) await send(seconds)
  if (edited.value === seconds) edited.value = undefined
}

/** At once, for a command that has to count from what was typed. Settles when the timer knows it. */
export function saveStartValue(): Promise<void> {
  clearTimeout(waiting)
  lastSave = lastSave.then(save)
  return lastSave
}

/** A stopped timer shows a new start value on air at once, so a half-typed one is not sent. */
function commit(): void {
  clearTimeout(waiting)
  waiting = window.setTimeout(saveStartValue, SAVE_DELAY_MS)
}

function edit(next: number): void {
  edited.value = clamp(next, 0, MAX_START_SECONDS)
}

export function StartValue({ stored }: { stored: number }) {
  const seconds = edited.value ?? startSeconds.value ?? stored

  function nudge(by: number): void {
    edit(seconds + by)
    commit()
  }

  return (
    <div class="start-value">
      <Button repeats label="One minute less" onClick={() => nudge(-60)}>
        -
      </Button>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: it only hears the field inside */}
      <div onFocusOut={commit} onKeyDown={({ key }) => COMMIT_KEYS.includes(key) && commit()}>
        <MinutesField label="Start (min)" seconds={seconds} onChange={edit} />
      </div>
      <Button repeats label="One minute more" onClick={() => nudge(60)}>
        +
      </Button>
    </div>
  )
}
