import type { Clock } from '../../clock.ts'

/** On silence and not on the whole, since a pack may take hours on a slow line. */
const STALL_MS = 60_000

export type StallWatch = ReturnType<typeof watchForStall>

/** Aborts when nothing has arrived for a minute. The desktop shell's fetch would wait for ever. */
export function watchForStall({
  setTimeout = globalThis.setTimeout,
  clearTimeout = globalThis.clearTimeout,
}: Partial<Clock>) {
  const stall = new AbortController()
  let timer: NodeJS.Timeout | undefined

  function noteProgress(): void {
    clearTimeout(timer)
    timer = setTimeout(() => stall.abort(), STALL_MS).unref()
  }

  noteProgress()
  return { signal: stall.signal, noteProgress, stop: () => clearTimeout(timer) }
}
