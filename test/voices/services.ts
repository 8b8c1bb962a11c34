import { once } from 'node:events'
import { createServer, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { text } from 'node:stream/consumers'
import { onTestFinished } from 'vitest'

/** Ten frames of silence: a quarter of a second that a browser plays. */
export const MP3 = Buffer.concat(Array(10).fill(Buffer.concat([Buffer.of(0xff, 0xfb, 0x90, 0xc0)], 417)))

export type Reply = (response: ServerResponse) => unknown

const audio = (response: ServerResponse) => response.writeHead(200, { 'content-type': 'audio/mpeg' })

export const replies = {
  mp3: response => audio(response).end(MP3),
  empty: response => audio(response).end(),
  htmlAsAudio: response => audio(response).end('<!doctype html><title>Sorry</title>'),
  mp3AsHtml: response => response.writeHead(200, { 'content-type': 'text/html' }).end(MP3),
  stalledBody: response => audio(response).write(MP3),
  hang: () => {},
  cut: response => response.destroy(),
  tooMany: response => response.writeHead(429).end(),
  broken: response => response.writeHead(500).end(),
} satisfies Record<string, Reply>

export const redirectTo =
  (location: string): Reply =>
  response =>
    response.writeHead(302, { location }).end()

export const linkTo =
  (link: string, success = true): Reply =>
  response =>
    response
      .writeHead(200, { 'content-type': 'application/json' })
      .end(JSON.stringify({ success, speak_url: link }))

/** Google and Streamlabs on loopback, until the end of the test. Its `fetch` leads every address there. */
export async function startVoiceServices() {
  const requests: { method?: string; url: URL; body: string; referer?: string }[] = []
  /** By path. A test changes them to make a service misbehave. */
  const reply: Record<string, Reply> = {
    '/speech-api/v2/synthesize': replies.mp3,
    '/polly/speak': linkTo('https://polly.streamlabs.com/clip'),
    '/clip': replies.mp3,
  }

  const server = createServer(async (request, response) => {
    const { method, headers } = request
    const url = new URL(request.url!, String(headers['x-meant-for']))
    requests.push({ method, url, body: await text(request), referer: headers.referer })
    const answer = reply[url.pathname] ?? replies.broken
    answer(response)
  })
  await once(server.listen(0, '127.0.0.1'), 'listening')
  onTestFinished(() => server.close().closeAllConnections())
  const { port } = server.address() as AddressInfo

  const fetchHere: typeof fetch = (address, options) => {
    const { origin, pathname, search } = new URL(String(address))
    const headers = new Headers(options?.headers)
    headers.set('x-meant-for', origin)
    return fetch(`http://127.0.0.1:${port}${pathname}${search}`, { ...options, headers })
  }

  return { requests, reply, fetch: fetchHere }
}
