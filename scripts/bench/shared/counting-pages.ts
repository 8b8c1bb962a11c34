import { parentPort, workerData } from 'node:worker_threads'
import { WebSocket } from 'ws'

/**
 * Overlay pages that only count what reaches them. They run as a worker, so that the server they measure has its
 * thread to itself. Told how many messages were sent, the worker answers once all of them have arrived,
 * with the time at which each reached the last page.
 */
const { port, pages } = workerData as { port: number; pages: number }

/** By page: sent but not here yet. Below zero: here before we were told. */
const missing: number[] = Array(pages).fill(0)
const arrivals: number[] = []
/** How many we were told of, until we have answered. */
let expected: number | undefined

function answerIfComplete(): void {
  if (expected === undefined || missing.some(count => count > 0)) return
  parentPort!.postMessage(arrivals.splice(0, expected))
  expected = undefined
}

function count(page: number): void {
  missing[page]! -= 1
  if (page === pages - 1) arrivals.push(performance.timeOrigin + performance.now())
  answerIfComplete()
}

parentPort!.on('message', (messages: number) => {
  expected = messages
  for (const page of missing.keys()) missing[page]! += messages
  answerIfComplete()
})

for (let page = 0; page < pages; page++) {
  const socket = new WebSocket(`ws://127.0.0.1:${port}/socket.io/?EIO=4&transport=websocket`)
  // The least of the protocol that the server insists on: 0 opens, 40 joins, 2 and 3 are ping and pong, 42 is an event.
  socket.on('message', (data: Buffer) => {
    const kind = data.toString('latin1', 0, 2)
    if (kind === '42' || kind === '40') count(page)
    else if (kind === '2') socket.send('3')
    else socket.send('40')
  })
}
