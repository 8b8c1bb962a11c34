import { once } from 'node:events'
import type { Server } from 'node:http'
import { createServer, type Server as Listener, type Socket } from 'node:net'

/**
 * Answers on ::1 as well. Browsers try it first for every name of this machine, so whoever held it would be shown in
 * place of our overlays. Throws where somebody does. A machine without such an address has no second listener.
 *
 * Who comes before the server has its own address waits for that. A page that we had answered by then would go on to ask
 * the overlay host, over the connections that it has kept.
 */
export async function holdSecondAddress(server: Server, port: number): Promise<Listener | undefined> {
  /** One that hangs up is destroyed, and no error of ours. */
  const early: Socket[] = []
  const admitEarly = () => {
    for (const socket of early.splice(0)) if (!socket.destroyed) server.emit('connection', socket)
  }
  // As an HTTP server sets itself up.
  const second = createServer({ allowHalfOpen: true, noDelay: true }, socket => {
    if (server.listening) server.emit('connection', socket)
    else early.push(socket.on('error', () => {}))
  })
  try {
    second.listen(port, '::1')
    await once(second, 'listening')
    server.once('listening', admitEarly)
    server.once('close', () => {
      second.close()
      // A browser shows an error for good where it was hung up on.
      admitEarly()
    })
    return second
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'EADDRINUSE') throw error
    return undefined
  }
}
