/** How a page of our own windows reaches the local server: the window's address carries its port. */
export const PORT = new URLSearchParams(location.search).get('port') || '3000'

export const SERVER = `http://127.0.0.1:${PORT}`

/** Anything but a JSON answer with a good status is an error, with the server's own sentence where it has one. */
async function request<Answer>(path: string, init: RequestInit): Promise<Answer> {
  const response = await fetch(SERVER + path, init).catch(() => {
    throw new Error('Zintra is not answering. Please try again.')
  })
  const answer = await response.json().catch(() => null)
  if (response.ok && answer) return answer
  throw new Error(answer?.error ?? '')
}

export function getJson<Answer>(path: string): Promise<Answer> {
  return request(path, {})
}

/** `keepalive` lets a save that has begun outlive the page. Browsers grant it to small bodies only. */
export function postJson<Answer = { status: string }>(path: string, body: unknown = {}): Promise<Answer> {
  const text = JSON.stringify(body)
  return request(path, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: text,
    keepalive: text.length < 60_000,
  })
}

/** What to tell the streamer about a failure. */
export function reasonOf(error: unknown, otherwise: string): string {
  return (error as Error).message || otherwise
}
