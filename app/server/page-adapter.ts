import type { Socket } from 'socket.io'
import { Adapter, type BroadcastOptions, type Room, type SocketId } from 'socket.io-adapter'
import { createTurnBatch } from './turn-batch.ts'

/** Socket.IO's first byte of an event, behind that of Engine.IO for a message. */
const EVENT = '2'
const MESSAGE = '4'

/** Brings pages what is broadcast in one turn of the event loop in one write each. They get the same messages as ever. */
export class PageAdapter extends Adapter {
  readonly #batch = createTurnBatch((frames, texts) => {
    const ready = { compress: false, wsPreEncodedFrame: [frames] }
    for (const id of this.sids.keys()) {
      const { conn }: Socket = this.nsp.sockets.get(id)
      // Pages of others begin with plain requests, and change over once they are connected.
      if (conn.transport.name === 'websocket') conn.write(frames, ready)
      else for (const text of texts) conn.write(text.slice(MESSAGE.length))
    }
  })

  override broadcast(packet: { data: unknown[] }, options: BroadcastOptions): void {
    const isForAll = !options.rooms.size && !options.except?.size && !options.flags?.volatile
    if (isForAll) this.#batch.add(MESSAGE + EVENT + JSON.stringify(packet.data))
    else {
      this.#batch.flush()
      super.broadcast(packet, options)
    }
  }

  /** A page joins. It is greeted with a state that what came before is part of. */
  override addAll(id: SocketId, rooms: Set<Room>): Promise<void> | void {
    this.#batch.flush()
    // Nor does what one page is told alone overtake what all were told.
    if (!this.sids.has(id)) this.nsp.sockets.get(id).conn.on('packetCreate', this.#batch.flush)
    return super.addAll(id, rooms)
  }
}
