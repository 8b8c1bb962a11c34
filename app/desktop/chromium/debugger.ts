import { EventEmitter } from 'node:events'
import type { DebuggerEvents } from '../desktop-shell.ts'
import type { DevTools } from './browser/devtools.ts'

/** The page's whole protocol, for whoever needs more of it than its window tells. */
export class Debugger extends EventEmitter<DebuggerEvents> {
  #devtools: DevTools
  #isAttached = false

  constructor(devtools: DevTools) {
    super()
    this.#devtools = devtools
    devtools.on('event', ({ method, params }) => {
      if (this.#isAttached) this.emit('message', {}, method, params)
    })
    devtools.on('close', () => {
      if (this.#isAttached) this.emit('detach', {}, 'target closed')
    })
  }

  isAttached(): boolean {
    return this.#isAttached
  }

  attach(): void {
    this.#isAttached = true
  }

  detach(): void {
    this.#isAttached = false
  }

  sendCommand(method: string, params?: object): Promise<unknown> {
    return this.#devtools.send(method as 'Network.enable', params)
  }
}
