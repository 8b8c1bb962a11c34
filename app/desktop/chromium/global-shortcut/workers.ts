import { createRequire } from 'node:module'
import { Worker } from 'node:worker_threads'
import type * as Koffi from 'koffi'
import type { KeyRequest } from './protocol.ts'

export interface KeyWorker {
  worker: Worker
  send(request: KeyRequest): void
}

const WM_QUIT = 0x0012
const WM_APP = 0x8000
const NO_LONGER_WANTED = -1

function startForX11(): KeyWorker {
  const worker = new Worker(new URL('./x11-worker.ts', import.meta.url))
  return { worker, send: request => worker.postMessage(request) }
}

/** This worker sits in GetMessageW, where only a message of Windows' own reaches it. */
function startForWindows(): KeyWorker {
  const koffi: typeof Koffi = createRequire(import.meta.url)('koffi')
  const post = koffi
    .load('user32.dll')
    .func('int __stdcall PostThreadMessageW(uint32, uint32, uintptr, intptr)')
  /** 0 until the worker can be woken; it then looks for requests by itself. */
  const threadId = new Int32Array(new SharedArrayBuffer(4))
  const worker = new Worker(new URL('./windows-worker.ts', import.meta.url), { workerData: threadId })

  function wake(thread: number, message: number): void {
    if (thread > 0) post(thread, message, 0, 0)
  }

  // The process waits for its workers as it exits, and would wait for this one for ever.
  process.once('exit', () => wake(Atomics.exchange(threadId, 0, NO_LONGER_WANTED), WM_QUIT))
  return {
    worker,
    send(request) {
      worker.postMessage(request)
      wake(Atomics.load(threadId, 0), WM_APP)
    },
  }
}

/** Nothing where we have no way to the system's keys: on macOS, and on Linux without an X display. */
export function startKeyWorker(): KeyWorker | undefined {
  if (process.platform === 'win32') return startForWindows()
  return process.platform === 'linux' && process.env.DISPLAY ? startForX11() : undefined
}
