import { Refusal } from '#contracts/api.ts'
import { withoutExtension } from '#contracts/features/sound-library.ts'
import { WINDOW_KEY_HEADER } from '#contracts/window-key.ts'
import { createAsk } from '#overlay/shared/ask.ts'

/** How a page of our own windows reaches the local server: the window's address carries its port and key. */
const query = new URLSearchParams(location.search)

export const PORT = query.get('port') || '3000'

export const SERVER = `http://127.0.0.1:${PORT}`

export const WINDOW_KEY = query.get('key') ?? ''

/** What is fetched without `ask`, an upload for example, needs them too. */
export const KEY_HEADERS = { [WINDOW_KEY_HEADER]: WINDOW_KEY }

export const ask = createAsk({ origin: SERVER, headers: KEY_HEADERS })

/** Uploads a file under its own name. Answers what the server said, and nothing where it said nothing. */
export function postFile<Answer>(path: string, file: File): Promise<Partial<Answer> & { error?: string }> {
  const body = new FormData()
  body.append('file', file)
  body.append('name', withoutExtension(file.name))
  return fetch(SERVER + path, { method: 'POST', headers: KEY_HEADERS, body })
    .then(response => response.json())
    .catch(() => ({}))
}

/** A good HTTP status alone is no word that the change was made. */
export function requireOk<Answer extends { status: string; error?: string }>(answer: Answer): Answer {
  if (answer.status !== 'ok') throw new Refusal(200, answer.error ?? '')
  return answer
}

/** What to tell the streamer about a failure. */
export function reasonOf(error: unknown, otherwise: string): string {
  return (error as Error).message || otherwise
}
