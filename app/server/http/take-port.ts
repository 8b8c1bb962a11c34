import { once } from 'node:events'
import type { Server } from 'node:http'
import { setTimeout as pause } from 'node:timers/promises'
import { readToken } from '../overlay-host/token.ts'

const RETRIES = 2
const RETRY_MS = 500
const YIELD_TIMEOUT_MS = 1500

/** Listens on the port, which the overlay host may still hold from the time when the application was closed. */
export async function takePort(server: Server, port: number): Promise<void> {
  for (let retriesLeft = RETRIES; ; retriesLeft--) {
    try {
      server.listen(port, '127.0.0.1')
      await once(server, 'listening')
      return
    } catch (error) {
      const inUse = (error as NodeJS.ErrnoException).code === 'EADDRINUSE'
      if (!inUse || retriesLeft === 0 || !(await requestOverlayHostYield(port))) throw error
      await pause(RETRY_MS)
    }
  }
}

/** Whether the port's holder is the overlay host and lets go of it, or may yet. */
async function requestOverlayHostYield(port: number): Promise<boolean> {
  const token = readToken()
  if (!token) return false
  try {
    const response = await fetch(`http://127.0.0.1:${port}/__host/yield`, {
      method: 'POST',
      headers: { 'x-zintra-host-token': token },
      signal: AbortSignal.timeout(YIELD_TIMEOUT_MS),
    })
    await response.body?.cancel()
    return response.status === 200
  } catch (error) {
    // On a busy machine the host answers late, and lets go all the same.
    return (error as Error).name === 'TimeoutError'
  }
}
