import { once } from 'node:events'
import { type RequestOptions, request } from 'node:http'

interface Call extends RequestOptions {
  /** Text is sent as it is, anything else as JSON. */
  body?: unknown
}

/** Asks a server on this machine. Unlike `fetch` it leaves the Host, the Origin and the caller's address to the test. */
export async function call(port: number, path: string, { body, ...options }: Call = {}) {
  const outgoing = request({
    host: '127.0.0.1',
    port,
    path,
    // A connection that is kept can be closed by the server just as it is used again.
    agent: false,
    ...(body !== undefined && { method: 'POST' }),
    ...options,
    headers: { ...(body !== undefined && { 'content-type': 'application/json' }), ...options.headers },
  }).end(typeof body === 'string' ? body : JSON.stringify(body))
  const [response] = await once(outgoing, 'response')
  const text = (await response.setEncoding('utf8').toArray()).join('')
  const isJson = response.headers['content-type']?.includes('json')
  return { status: response.statusCode, body: isJson ? JSON.parse(text) : text }
}
