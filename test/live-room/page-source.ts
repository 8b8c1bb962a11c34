import { EventEmitter } from 'node:events'
import { pushFrame, type RoomMessage } from './messages.ts'

/** A live page without a browser: the test hands it its frames. */
export class ScriptedPage extends EventEmitter {
  state: 'new' | 'started' | 'stopped' = 'new'
  memoryMB = 100
  priority: string | undefined

  start(): void {
    this.state = 'started'
  }

  stop(): void {
    this.state = 'stopped'
  }

  getMemoryMB(): number {
    return this.memoryMB
  }

  setPriority(level: string): void {
    this.priority = level
  }

  receive(...list: RoomMessage[]): void {
    this.emit('frame', pushFrame(list))
  }
}
