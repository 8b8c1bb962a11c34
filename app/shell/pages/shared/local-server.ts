import { createAsk } from '../../../overlay/shared/ask.ts'

/** How a page of our own windows reaches the local server: the window's address carries its port. */
export const PORT = new URLSearchParams(location.search).get('port') || '3000'

export const SERVER = `http://127.0.0.1:${PORT}`

export const ask = createAsk({ origin: SERVER })

/** What to tell the streamer about a failure. */
export function reasonOf(error: unknown, otherwise: string): string {
  return (error as Error).message || otherwise
}
