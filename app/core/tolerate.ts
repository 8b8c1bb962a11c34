/** For work whose failure, now or later, must cost nobody else their turn. It costs one log line. */
export function tolerate(what: string, work: () => unknown): void {
  function report(error: unknown): void {
    const reason = error instanceof Error ? error.message : String(error)
    console.warn(`[engines] ${what} failed: ${reason.replace(/\s+/g, ' ')}`)
  }
  try {
    const result = work()
    if (result instanceof Promise) result.catch(report)
  } catch (error) {
    report(error)
  }
}
