/** Says what was replaced or didn't match; the operation goes on. */
export function warn(code: string, message: string, context: object = {}): void {
  console.warn(`[CONTROLLER_ENGINE:${code}] ${message}`, context)
}
