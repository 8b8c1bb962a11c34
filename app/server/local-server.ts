import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import express from 'express'
import { Server, type Socket } from 'socket.io'
import type { Broadcast, ServerToClientEvents } from '../contracts/socket-events.ts'
import { SHELL_PAGES_DIR } from '../core/paths.ts'
import type { Engines } from './engines.ts'
import {
  answerKeyHolders,
  refuseForeignChanges,
  refuseFraming,
  validateHostHeader,
} from './http/caller-guard.ts'
import { answerError } from './http/json-body.ts'
import { serveOverlayFiles } from './http/overlay-pages.ts'
import { takePort } from './http/take-port.ts'
import { createRoutes } from './routes/index.ts'

/** Pages only listen, so the map of what they may send is empty. */
type SocketServer = Server<Record<never, never>, ServerToClientEvents>

function sendTo(pages: { emit(event: string, ...payload: unknown[]): unknown }): Broadcast {
  return (event, ...payload) => pages.emit(event, ...payload)
}

/**
 * A frame from the room is a dozen messages for each page. Written one by one, the calls to the system are most of
 * what an event costs; so what is flushed together leaves in one write. Nothing waits for that.
 */
function writeTogether(connection: Socket['conn']): void {
  const { socket } = connection.request
  connection.on('flush', () => socket.cork())
  connection.on('drain', () => socket.uncork())
}

export type LocalServer = ReturnType<typeof createLocalServer>

/** The HTTP and Socket.IO server of all pages. Nothing listens before `listen`. */
export function createLocalServer(engines: Engines) {
  const app = express()
  const server = createServer(app)
  const io: SocketServer = new Server(server, {
    cors: { origin: '*' },
    // Everything stays on this machine, where compressing each message for each page only costs time. Without it
    // a message is also encoded once for all pages.
    perMessageDeflate: false,
  })

  app.disable('x-powered-by')
  app.use(validateHostHeader, answerKeyHolders, refuseForeignChanges)
  app.use(serveOverlayFiles)
  app.use(express.static(SHELL_PAGES_DIR, { index: false, redirect: false, setHeaders: refuseFraming }))
  app.use(createRoutes(engines))
  app.use(answerError)

  io.on('connection', socket => {
    console.log('[SOCKET] Overlay connected')
    socket.on('disconnect', () => console.log('[SOCKET] Overlay disconnected'))
    writeTogether(socket.conn)
    engines.greetPage(sendTo(socket))
  })

  return {
    io,
    broadcast: sendTo(io),
    /** Port 0 takes any free one. Answers the port in use. */
    async listen(port: number): Promise<number> {
      await takePort(server, port)
      return (server.address() as AddressInfo).port
    },
    close(): Promise<void> {
      const closed = io.close()
      // Browsers connect ahead of need, and the server would wait half a minute for requests that never come.
      server.closeAllConnections()
      return closed
    },
  }
}
