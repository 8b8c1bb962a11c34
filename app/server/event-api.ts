import { once } from 'node:events'
import type { AddressInfo, Socket } from 'node:net'
import { type WebSocket, WebSocketServer } from 'ws'
import type { EventApiSettings } from '#contracts/settings/event-api.ts'
import { createChatterCheck, createGuestPlaces, MAX_INBOUND_BYTES, MAX_WAITING_BYTES } from './listeners.ts'
import { createTurnBatch } from './turn-batch.ts'

export type EventApiStart =
  { running: true; port: number } | { running: false; reason: 'disabled' | 'bind_failed' }

export type EventApi = ReturnType<typeof createEventApi>

/** Passes every raw live event on to other programs of this machine, over a plain WebSocket. */
export function createEventApi() {
  let running: { server: WebSocketServer; port: number } | null = null
  const clients = new Map<WebSocket, Socket>()
  const batch = createTurnBatch(frames => {
    for (const [client, socket] of clients) {
      if (client.readyState !== client.OPEN) continue
      if (client.bufferedAmount > MAX_WAITING_BYTES) drop(client, 'stopped reading')
      else socket.write(frames)
    }
  })

  return {
    async start(settings: EventApiSettings): Promise<EventApiStart> {
      if (running) return { running: true, port: running.port }
      if (!settings.enabled) return { running: false, reason: 'disabled' }

      const guests = createGuestPlaces()
      const server = new WebSocketServer({
        host: '127.0.0.1',
        port: settings.port,
        maxPayload: MAX_INBOUND_BYTES,
        // Only web sites name an Origin.
        verifyClient: ({ origin }: { origin?: string }) => !origin || !guests.isFull(),
      })
      server.on('error', warn)
      server.on('connection', (client, { headers, socket }) => {
        // Or it would hear of what came before it.
        batch.flush()
        clients.set(client, socket)
        client.once('close', () => clients.delete(client))
        if (headers.origin) guests.take(client)
        const isTooLoud = createChatterCheck()
        client.on('message', () => isTooLoud() && drop(client, 'talked without end'))
        client.on('error', () => {})
      })
      try {
        await once(server, 'listening')
      } catch {
        server.close()
        return { running: false, reason: 'bind_failed' }
      }
      running = { server, port: (server.address() as AddressInfo).port }
      console.log(`[EVENT-API] Listening on ws://127.0.0.1:${running.port}/`)
      return { running: true, port: running.port }
    },

    broadcast(event: string, data?: unknown): void {
      if (clients.size === 0) return
      const text = serialise({ event, data })
      if (text) batch.add(text)
    },

    close(): void {
      if (!running) return
      const { server } = running
      running = null
      for (const client of server.clients) client.terminate()
      server.close()
    },

    isRunning: () => running !== null,
    getPort: () => running?.port ?? null,
  }
}

/** Nothing for a record that JSON can't hold: the next event may be fine. */
function serialise(message: { event: string; data: unknown }): string | undefined {
  try {
    return JSON.stringify(message)
  } catch {
    return undefined
  }
}

function drop(client: WebSocket, reason: string): void {
  console.warn(`[EVENT-API] Dropped a client that ${reason}`)
  client.terminate()
}

function warn(error: NodeJS.ErrnoException): void {
  console.warn(`[EVENT-API] not started${error.code ? ` ${error.code}` : ''} — ${error.message || 'error'}`)
}
