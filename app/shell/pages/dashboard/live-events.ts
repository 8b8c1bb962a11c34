import { io } from 'socket.io-client'
import { SERVER } from '../shared/local-server.ts'
import type { DashboardModule } from './module.ts'
import { serverStatus } from './server-status.ts'

/** Hands every event of the local server to the modules that asked for it. The page itself sends none. */
export function listenToServer(modules: readonly DashboardModule[]): void {
  const socket = io(SERVER, { transports: ['websocket'], reconnectionDelayMax: 5000 })
  socket.on('connect', () => serverStatus.set('running'))
  socket.on('disconnect', () => serverStatus.set('disconnected'))
  for (const { events = {} } of modules) {
    for (const [name, handler] of Object.entries(events)) socket.on(name, handler)
  }
}
