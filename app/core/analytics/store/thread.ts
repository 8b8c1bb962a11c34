import { Worker } from 'node:worker_threads'
import type { Operations, Reply, Request } from './operations.ts'

const CLOSING_LIMIT_MS = 10_000

export class StorageError extends Error {}

/**
 * The store lives on a thread of its own, which starts with the first call: summing up a year takes SQLite a good
 * part of a second, and overlays would stand still meanwhile. Calls are answered in their order.
 */
export function createStoreThread(path: string) {
  const unanswered: PromiseWithResolvers<unknown>[] = []
  let worker: Worker | undefined
  let isClosed = false

  function startWorker(): Worker {
    const started = new Worker(new URL('./worker.ts', import.meta.url), {
      workerData: path,
      execArgv: [],
      // It reads rows by the hundred thousand, and would keep as much memory for them as it is given.
      resourceLimits: { maxYoungGenerationSizeMb: 8 },
    })
    started.on('message', (reply: Reply) => {
      const call = unanswered.shift()
      if (unanswered.length === 0) started.unref()
      if ('failure' in reply) call?.reject(new StorageError(reply.failure))
      else call?.resolve(reply.value)
    })
    started.on('error', (error: Error) =>
      console.warn(`[analytics] The store's thread failed: ${error.message}`),
    )
    started.on('exit', () => {
      worker = undefined
      for (const call of unanswered.splice(0)) call.reject(new StorageError('The store has stopped'))
    })
    return started
  }

  return {
    call<Name extends keyof Operations>(name: Name, ...args: Parameters<Operations[Name]>) {
      const call = Promise.withResolvers<unknown>()
      if (isClosed) call.reject(new StorageError('The store is closed'))
      else {
        worker ??= startWorker()
        worker.ref()
        worker.postMessage({ name, args } satisfies Request)
        unanswered.push(call)
      }
      return call.promise as Promise<ReturnType<Operations[Name]>>
    },

    /** Blocks until every call so far is done: a process that exits waits for no promise. */
    close(): void {
      if (isClosed) return
      isClosed = true
      if (!worker) return
      const closed = new Int32Array(new SharedArrayBuffer(4))
      worker.postMessage({ closed } satisfies Request)
      Atomics.wait(closed, 0, 0, CLOSING_LIMIT_MS)
    },
  }
}
