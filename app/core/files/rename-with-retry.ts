import { renameSync } from 'node:fs'
import { rename } from 'node:fs/promises'
import { setTimeout as sleep } from 'node:timers/promises'

/** How it shows on Windows that an indexer, a virus scanner or a backup still holds a file. */
const HELD = ['EBUSY', 'EPERM', 'EACCES', 'ENOTEMPTY']
const RETRIES = 6
const PAUSE_STEP_MS = 150
/** Nothing else happens meanwhile. */
const SYNC_PAUSE_MS = 20

const isHeld = (error: unknown) => HELD.includes((error as NodeJS.ErrnoException).code ?? '')

export async function renameWithRetry(from: string, to: string): Promise<void> {
  for (let retry = 1; ; retry++) {
    try {
      return await rename(from, to)
    } catch (error) {
      if (retry > RETRIES || !isHeld(error)) throw error
      await sleep(retry * PAUSE_STEP_MS)
    }
  }
}

export function renameWithRetrySync(from: string, to: string): void {
  for (let retry = 1; ; retry++) {
    try {
      renameSync(from, to)
      return
    } catch (error) {
      if (retry > RETRIES || !isHeld(error)) throw error
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, SYNC_PAUSE_MS)
    }
  }
}
