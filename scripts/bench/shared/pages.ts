import { once } from 'node:events'
import { Worker } from 'node:worker_threads'

export const PAGES = 20

/** Pages in a thread of their own. `received` resolves when all of them have got that many more messages. */
export async function openPages(port: number, greetings: number) {
  const worker = new Worker(new URL('../../counting-pages.ts', import.meta.url), {
    workerData: { port, pages: PAGES },
  })
  async function received(messages: number): Promise<void> {
    worker.postMessage(messages * PAGES)
    await once(worker, 'message')
  }
  await received(greetings)
  return { received, close: () => worker.terminate() }
}

export function median(values: number[]): number {
  return values.toSorted((one, other) => one - other)[values.length >> 1]!
}
