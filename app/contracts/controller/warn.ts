/** Tells the page's console of something that was put right or left aside. It never stops anything. */
export function warn(code: string, message: string, context: object = {}): void {
  console.warn(`[CONTROLLER_ENGINE:${code}] ${message}`, context)
}
