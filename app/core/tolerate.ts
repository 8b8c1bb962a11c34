import { messageOf } from './message-of.ts'

/** For work whose failure, now or later, must cost nobody else their turn. It costs one log line. */
export function tolerate(what: string, work: () => unknown): void {
  function report(error: unknown): void {
    console.warn(`[engines] ${what} failed: ${messageOf(error).replace(/\s+/g, ' ')}`)
  }
  try {
    const result = work()
    if (result instanceof Promise) result.catch(report)
  } catch (error) {
    report(error)
  }
}
