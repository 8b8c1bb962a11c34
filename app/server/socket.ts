import type { Server } from 'socket.io'
import type { ServerToClientEvents } from '../contracts/socket-events.ts'

/** Pages only listen, so the map of what they may send is empty. */
export type SocketServer = Server<Record<never, never>, ServerToClientEvents>

let current: SocketServer | null = null

/** The one way for an engine to reach the pages without knowing the server. */
export function init(io: SocketServer): void {
  current = io
}

export function getIo(): SocketServer | null {
  return current
}
