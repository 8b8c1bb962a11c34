import { once } from 'node:events'
import { Worker } from 'node:worker_threads'

export const PAGES = 20

/**
 * Pages in a thread of their own. `received` resolves when all of them have got that many more messages, and tells when
 * the last page got each.
 */
export async function openPages(port: number, greetings: number) {
  const worker = new Worker(new URL('./counting-pages.ts', import.meta.url), {
    workerData: { port, pages: PAGES },
  })
  async function received(messages: number): Promise<number[]> {
    worker.postMessage(messages)
    const [arrivals] = await once(worker, 'message')
    return arrivals
  }
  await received(greetings)
  return { received, close: () => worker.terminate() }
}

export function median(values: number[]): number {
  return values.toSorted((one, other) => one - other)[values.length >> 1]!
}
