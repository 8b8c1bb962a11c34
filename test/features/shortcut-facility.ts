/** Stands in for the system's global shortcuts where a test turns the clock: a key goes to whoever asks first. */
export function createShortcutFacility() {
  const callbacks = new Map<string, () => void>()
  return {
    register(accelerator: string, callback: () => void): boolean {
      if (callbacks.has(accelerator)) return false
      callbacks.set(accelerator, callback)
      return true
    },
    unregister: (accelerator: string): void => void callbacks.delete(accelerator),
    press: (accelerator: string) => callbacks.get(accelerator)?.(),
    held: () => [...callbacks.keys()],
  }
}
