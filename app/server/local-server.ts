import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import express from 'express'
import { Server } from 'socket.io'
import { SHELL_PAGES_DIR } from '../core/paths.ts'
import type { ServerEngines } from './engines.ts'
import { refuseForeignChanges, validateHostHeader } from './http/caller-guard.ts'
import { answerError } from './http/json-body.ts'
import { serveOverlayFiles } from './http/overlay-pages.ts'
import { takePort } from './http/take-port.ts'
import { createRoutes } from './routes/index.ts'
import type { SocketServer } from './socket.ts'

export type LocalServer = ReturnType<typeof createLocalServer>

/** The HTTP and Socket.IO server of all pages. Nothing listens before `listen`. */
export function createLocalServer(engines: ServerEngines) {
  const app = express()
  const server = createServer(app)
  const io: SocketServer = new Server(server, {
    cors: { origin: '*' },
    // Everything stays on this machine, where compressing each message for each page only costs time. Without it
    // a message is also encoded once for all pages.
    perMessageDeflate: false,
  })

  app.disable('x-powered-by')
  app.use(validateHostHeader, refuseForeignChanges)
  app.use(serveOverlayFiles, express.static(SHELL_PAGES_DIR, { index: false, redirect: false }))
  app.use(createRoutes({ io, ...engines }))
  app.use(answerError)

  io.on('connection', socket => {
    const { boss, engagement, choosePath, spotify } = engines
    console.log('[SOCKET] Overlay connected')
    socket.on('disconnect', () => console.log('[SOCKET] Overlay disconnected'))
    if (boss) socket.emit('boss-state', boss.getState())
    socket.emit('engagement-state', engagement.getState())
    if (choosePath) socket.emit('choose-path-state', choosePath.getState())
    if (spotify) socket.emit('spotify-state', spotify.getPublicState())
  })

  return {
    io,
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
