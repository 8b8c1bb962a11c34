/** How a page of our own windows reaches the local server: the window's address carries its port. */
const port = new URLSearchParams(location.search).get('port') || '3000'

export const SERVER = `http://127.0.0.1:${port}`

/** An answer that is not a success becomes an error with the server's own sentence. */
export class ServerError extends Error {}

async function request<Answer>(path: string, init: RequestInit): Promise<Answer> {
  const response = await fetch(SERVER + path, init)
  const answer = await response.json().catch(() => null)
  if (!response.ok) throw new ServerError(answer?.error ?? '')
  return answer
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
