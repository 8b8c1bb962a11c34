import { desktop } from '../../../shared/desktop-api.ts'
import { capture, statuses } from './state.ts'

let newestSync = 0
let isQueued = false

/** Has the core process hold the keys of the saved board, or none during a capture. */
export async function syncShortcuts(): Promise<void> {
  const sync = ++newestSync
  const paused = capture.value !== null
  const answer = await desktop
    ?.syncSoundboardShortcuts(paused)
    .catch(error => console.warn('The pads keep the shortcuts that they have:', error))
  if (answer && !paused && sync === newestSync) statuses.value = answer
}

/** Requests that are made together lead to one sync. */
export function requestSync(): void {
  if (isQueued) return
  isQueued = true
  queueMicrotask(() => {
    isQueued = false
    void syncShortcuts()
  })
}
