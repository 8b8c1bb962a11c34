import { rename } from 'node:fs/promises'
import { setTimeout as sleep } from 'node:timers/promises'

/** How it shows on Windows that an indexer or a virus scanner still holds a fresh file. */
const HELD = ['EBUSY', 'EPERM', 'EACCES', 'ENOTEMPTY']
const RETRIES = 6
const PAUSE_STEP_MS = 150

export async function renameWithRetry(from: string, to: string): Promise<void> {
  for (let retry = 1; ; retry++) {
    try {
      return await rename(from, to)
    } catch (error) {
      if (retry > RETRIES || !HELD.includes((error as NodeJS.ErrnoException).code ?? '')) throw error
      await sleep(retry * PAUSE_STEP_MS)
    }
  }
}
