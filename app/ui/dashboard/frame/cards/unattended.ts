import { signal } from '@preact/signals'

const PATIENCE_MS = 30_000

/**
 * Whether the streamer has been in another window for a while. It stands in for "covered", which the page is never
 * told: the shell keeps a dashboard behind a game running as if it were in front.
 */
export const isUnattended = signal(false)

let timer: ReturnType<typeof setTimeout> | undefined

function attend(): void {
  isUnattended.value = false
  clearTimeout(timer)
  timer = setTimeout(() => {
    isUnattended.value = !document.hasFocus()
  }, PATIENCE_MS)
}

for (const sign of ['focus', 'blur', 'pointermove', 'wheel'])
  addEventListener(sign, attend, { passive: true })
attend()
