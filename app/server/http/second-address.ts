import { once } from 'node:events'
import type { Server } from 'node:http'
import { createServer } from 'node:net'

/**
 * Answers on ::1 as well. Browsers try it first for every name of this machine, so whoever held it would be shown in
 * place of our overlays. Throws where somebody does.
 */
export async function holdSecondAddress(server: Server, port: number): Promise<void> {
  // As an HTTP server sets itself up.
  const second = createServer({ allowHalfOpen: true, noDelay: true }, socket =>
    server.emit('connection', socket),
  )
  try {
    second.listen(port, '::1')
    await once(second, 'listening')
    server.once('close', () => second.close())
  } catch (error) {
    // Any other failure means that this machine has no such address.
    if ((error as NodeJS.ErrnoException).code !== 'EADDRINUSE') return
    server.close()
    throw error
  }
}
