import type { DatabaseSync } from 'node:sqlite'
import { parentPort, workerData } from 'node:worker_threads'
import { createOperations, type Operations, type Reply, type Request } from './operations.ts'
import { openStore } from './schema.ts'

const port = parentPort!
let db: DatabaseSync | undefined
let operations: Operations | undefined

/** A store that could not be opened is tried again with each call. */
function run(name: keyof Operations, args: unknown[]): Reply {
  try {
    db ??= openStore(workerData)
    operations ??= createOperations(db)
    return { value: Reflect.apply(operations[name], undefined, args) }
  } catch (error) {
    return { failure: (error as Error).message }
  }
}

/** An export is handed over as it is: copying tens of megabytes would hold the show up. */
function piecesOf(reply: Reply): ArrayBuffer[] {
  const pieces = 'value' in reply && Array.isArray(reply.value) ? reply.value : []
  return pieces.filter(piece => piece instanceof Uint8Array).map(piece => piece.buffer as ArrayBuffer)
}

function close(closed: Int32Array): void {
  try {
    db?.close()
  } finally {
    Atomics.store(closed, 0, 1)
    Atomics.notify(closed, 0)
    port.close()
  }
}

port.on('message', (request: Request) => {
  if ('closed' in request) {
    close(request.closed)
    return
  }
  const reply = run(request.name, request.args)
  port.postMessage(reply, piecesOf(reply))
})
