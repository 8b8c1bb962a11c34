import { createServer, type IncomingMessage } from 'node:http'
import type { AddressInfo, Server as Listener } from 'node:net'
import express from 'express'
import { Server, type Socket } from 'socket.io'
import type { WebSocket } from 'ws'
import type { Broadcast, ServerToClientEvents } from '#contracts/socket-events.ts'
import { SHELL_PAGES_DIR } from '#core/paths.ts'
import type { Engines } from './engines.ts'
import {
  answerKeyHolders,
  isFromForeignSite,
  refuseForeignChanges,
  refuseForeignVisits,
  refuseFraming,
  validateHostHeader,
} from './http/caller-guard.ts'
import { answerError } from './http/json-body.ts'
import { serveOverlayFiles } from './http/overlay-pages.ts'
import { holdSecondAddress } from './http/second-address.ts'
import { takePort } from './http/take-port.ts'
import { isWindowKey } from './http/window-key.ts'
import { createChatterCheck, createGuestPlaces, MAX_INBOUND_BYTES, MAX_WAITING_BYTES } from './listeners.ts'
import { PageAdapter } from './page-adapter.ts'
import { createRoutes } from './routes/index.ts'

/** Pages only listen, so the map of what they may send is empty. */
type SocketServer = Server<Record<never, never>, ServerToClientEvents>

function sendTo(pages: { emit(event: string, ...payload: unknown[]): unknown }): Broadcast {
  return (event, ...payload) => pages.emit(event, ...payload)
}

type Connection = Socket['conn']

/** A browser can't add a header to a socket, so our windows show their key in its address. */
function isGuest(request: IncomingMessage): boolean {
  const key = new URL(request.url ?? '', 'http://localhost').searchParams.get('key')
  return isFromForeignSite(request) && !isWindowKey(key ?? '')
}

/** At once: the closing handshake waits for an answer, and everything that was written waits with it. */
function drop(connection: Connection): void {
  const { socket } = connection.transport as unknown as { socket?: WebSocket }
  connection.close(true)
  socket?.terminate()
}

function keepWithinBounds(connection: Connection): void {
  const isTooLoud = createChatterCheck()
  let waiting = 0
  connection.on('packet', () => isTooLoud() && drop(connection))
  connection.on('packetCreate', ({ data = '' }: { data?: string }) => {
    if (waiting > MAX_WAITING_BYTES) drop(connection)
    waiting += data.length
  })
  connection.on('flush', () => {
    waiting = 0
  })
}

export type LocalServer = ReturnType<typeof createLocalServer>

/** The HTTP and Socket.IO server of all pages. Nothing listens before `listen`. */
export function createLocalServer(engines: Engines) {
  const app = express()
  const server = createServer(app)
  const listeners: Listener[] = [server]
  const guests = createGuestPlaces()
  const greeted = new WeakSet<Connection>()
  const io: SocketServer = new Server(server, {
    cors: { origin: '*' },
    allowRequest: (request, answer) => answer(null, !guests.isFull() || !isGuest(request)),
    maxHttpBufferSize: MAX_INBOUND_BYTES,
    adapter: PageAdapter,
    // Everything stays on this machine, where compressing each message for each page only costs time.
    perMessageDeflate: false,
    httpCompression: false,
  })
  io.engine.on('connection', (connection: Connection) => {
    if (isGuest(connection.request)) guests.take(connection)
    keepWithinBounds(connection)
  })

  app.disable('x-powered-by')
  app.use(validateHostHeader, answerKeyHolders, refuseForeignChanges)
  app.use(serveOverlayFiles)
  app.use(createRoutes(engines))
  app.use(refuseForeignVisits)
  app.use(express.static(SHELL_PAGES_DIR, { index: false, redirect: false, setHeaders: refuseFraming }))
  app.use(answerError)

  io.on('connection', socket => {
    // Socket.IO lets one connection join as often as it asks to, and each time we would greet it.
    if (greeted.has(socket.conn)) {
      drop(socket.conn)
      return
    }
    greeted.add(socket.conn)
    console.log('[SOCKET] Overlay connected')
    socket.on('disconnect', () => console.log('[SOCKET] Overlay disconnected'))
    engines.greetPage(sendTo(socket))
  })

  return {
    io,
    broadcast: sendTo(io),
    /** One an address. */
    listeners,
    /** Port 0 takes any free one. Answers the port in use. */
    async listen(port: number): Promise<number> {
      let second: Listener | undefined
      try {
        // First, so that a page finds us there while the overlay host lets go of the other address.
        if (port) second = await holdSecondAddress(server, port).catch(() => undefined)
        await takePort(server, port)
        const { port: taken } = server.address() as AddressInfo
        // Again, because the host has it for a moment after we have ended.
        second ??= await holdSecondAddress(server, taken)
        if (second) listeners.push(second)
        return taken
      } catch (error) {
        server.close()
        throw error
      }
    },
    close(): Promise<void> {
      const closed = io.close()
      // Browsers connect ahead of need, and the server would wait half a minute for requests that never come.
      server.closeAllConnections()
      return closed
    },
  }
}
