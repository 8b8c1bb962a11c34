import { useState } from 'preact/hooks'

/** For a button: whether its work is under way, and what starts it. */
export function useWork(work: () => Promise<unknown>): [isBusy: boolean, start: () => Promise<void>] {
  const [isBusy, setBusy] = useState(false)
  async function start() {
    setBusy(true)
    await work().finally(() => setBusy(false))
  }
  return [isBusy, start]
}
