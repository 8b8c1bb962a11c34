import { parentPort, workerData } from 'node:worker_threads'
import { WebSocket } from 'ws'

/**
 * Overlay pages that only count what reaches them. They run as a worker, so that the server they measure has its
 * thread to itself. Told how many messages were sent, the worker answers once all of them have arrived.
 */
const { port, pages } = workerData as { port: number; pages: number }

/** Sent but not here yet. Below zero: here before we were told. */
let missing = 0

function count(messages: number): void {
  missing += messages
  if (missing === 0) parentPort!.postMessage('received')
}

parentPort!.on('message', count)

for (let page = 0; page < pages; page++) {
  const socket = new WebSocket(`ws://127.0.0.1:${port}/socket.io/?EIO=4&transport=websocket`)
  // The least of the protocol that the server insists on: 0 opens, 40 joins, 2 and 3 are ping and pong, 42 is an event.
  socket.on('message', (data: Buffer) => {
    const kind = data.toString('latin1', 0, 2)
    if (kind === '42' || kind === '40') count(-1)
    else if (kind === '2') socket.send('3')
    else socket.send('40')
  })
}
