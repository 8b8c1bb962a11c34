import { once } from 'node:events'
import type { Server } from 'node:http'
import { createServer, type Server as Listener } from 'node:net'

/**
 * Answers on ::1 as well. Browsers try it first for every name of this machine, so whoever held it would be shown in
 * place of our overlays. Throws where somebody does. A machine without such an address has no second listener.
 */
export async function holdSecondAddress(server: Server, port: number): Promise<Listener | undefined> {
  // As an HTTP server sets itself up.
  const second = createServer({ allowHalfOpen: true, noDelay: true }, socket =>
    server.emit('connection', socket),
  )
  try {
    second.listen(port, '::1')
    await once(second, 'listening')
    server.once('close', () => second.close())
    return second
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'EADDRINUSE') throw error
    return undefined
  }
}
