import type { EventEmitter } from 'node:events'

/** Tells the listeners what is about to happen; true when one of them called it off. */
export function isPrevented(emitter: EventEmitter, name: string, details: object = {}): boolean {
  let prevented = false
  emitter.emit(name, { ...details, preventDefault: () => (prevented = true) })
  return prevented
}
