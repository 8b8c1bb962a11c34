import { once } from 'node:events'
import { WriteStream } from 'node:tty'
import { isMainThread, parentPort, Worker } from 'node:worker_threads'

/** In characters. The oldest go first. */
const MOST_WAITING = 1_000_000

if (!isMainThread) {
  const terminals = new Map()
  parentPort.on('message', ({ fd, text }) => {
    // One that has been closed is no reason to end.
    if (!terminals.has(fd))
      terminals.set(
        fd,
        new WriteStream(fd).on('error', () => {}),
      )
    terminals.get(fd).write(text, () => parentPort.postMessage('printed'))
  })
}

/**
 * A paused terminal holds up whoever writes to it, and on Windows a click into it is enough. Here that is a thread of its
 * own, and its caller goes on.
 */
export function createPrinter() {
  const thread = new Worker(new URL(import.meta.url))
  const waiting = []
  let length = 0
  let isPrinting = false
  let isCut = false

  function printNext() {
    const next = waiting.shift()
    isPrinting = next !== undefined
    if (!next) return
    length -= next.text.length
    thread.postMessage({ fd: next.fd, text: isCut ? `[…]\n${next.text}` : next.text })
    isCut = false
  }
  thread.on('message', printNext)

  return {
    /** `fd` is that of a terminal. */
    print(fd, text) {
      waiting.push({ fd, text })
      length += text.length
      while (length > MOST_WAITING) {
        length -= waiting.shift().text.length
        isCut = true
      }
      if (!isPrinting) printNext()
    },
    /** Once everything is on the terminal. */
    async finish() {
      while (isPrinting) await once(thread, 'message')
      await thread.terminate()
    },
  }
}
