import { once } from 'node:events'
import { writeFileSync } from 'node:fs'
import { createServer, request as forward, type IncomingMessage, type ServerResponse } from 'node:http'
import { createServer as createSecureServer } from 'node:https'
import { type AddressInfo, connect } from 'node:net'
import { join } from 'node:path'
import type { Duplex } from 'node:stream'
import { findBrowser } from '../../app/shell/desktop/find-browser.mjs'
import { createCertificate } from './certificate.ts'
import type { Answer } from './host.ts'
import type { LiveRoom } from './room.ts'
import { fetchFromSite } from './site-fetch.ts'

export const COOKIES = { sessionid: 'cookie-of-the-session', 'tt-target-idc': 'cookie-of-the-region' }
export const ACCOUNT_INFO = '/passport/web/account/info/'

/** The room's editor as the platform builds it: without a button, and only for a page that is seen. */
export const CHAT_EDITOR = `<input type="text" placeholder="Search"><div><div id="bar"></div></div><script>
  requestAnimationFrame(() => {
    if (document.hidden || innerWidth < 1000) return
    bar.innerHTML = '<div data-e2e="room-chat-input-field" contenteditable="plaintext-only" style="height: 2em"></div>'
    bar.onkeydown = event => {
      if (event.key !== 'Enter' || !event.isTrusted) return
      event.preventDefault()
      post(event.target.textContent).then(() => event.target.replaceChildren())
    }
  })</script>`

const LIVE_PAGE = `<!doctype html><meta charset="utf-8"><script>
  const post = body => fetch('/typed', { method: 'POST', body })
  new WebSocket('wss://webcast-ws.tiktok.com/push')
</script>`

/** Somebody signs in at once, and TikTok takes its time with the second cookie. */
const LOGIN_PAGE = `<!doctype html><title>Log in</title><script>
  fetch('/first-cookie').then(() => fetch('/second-cookie'))
</script>`

const setCookie = (name: keyof typeof COOKIES): Answer => ({
  headers: {
    'set-cookie': `${name}=${COOKIES[name]}; domain=tiktok.com; path=/; max-age=3600; secure; httponly`,
  },
})

type Route = () => Answer | Promise<Answer>

function handOn(origin: string, request: IncomingMessage, response: ServerResponse): void {
  const { method, headers, url } = request
  const onward = forward(origin + url, { method, headers }, answer => {
    answer.pipe(response.writeHead(answer.statusCode!, answer.headers))
  })
  request.pipe(onward.on('error', () => response.destroy()))
}

/**
 * TikTok's web site on loopback, for the real browser: sign-in, account service and the live page, whose socket leads
 * into `room`. Browsers and programs that start from now on reach it under TikTok's names and under `*.example`.
 */
export async function startSite(room?: LiveRoom) {
  const requests: { host: string; path: string; cookie: string; userAgent: string }[] = []
  /** What was sent from the chat's editor. */
  const typed: string[] = []
  const livePage = (body: string): Answer => ({ body: LIVE_PAGE + body })
  const usualRoutes: Record<string, Route> = {
    '/login': () => ({ body: LOGIN_PAGE }),
    '/first-cookie': () => setCookie('sessionid'),
    '/second-cookie': () => setCookie('tt-target-idc'),
    [ACCOUNT_INFO]: () => ({ body: { data: { user_id_str: '7001', username: 'streamer' } } }),
    '/@streamer/live': () => livePage(CHAT_EDITOR),
  }

  async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { url: path = '', headers: seen } = request
    const host = String(seen['x-forwarded-host'] ?? seen.host)
    requests.push({ host, path, cookie: seen.cookie ?? '', userAgent: seen['user-agent'] ?? '' })
    if (site.services[host]) return handOn(site.services[host], request, response)
    const sent = Buffer.concat(await request.toArray().catch(() => []))
    if (path === '/typed') typed.push(String(sent))
    const route = site.routes[path] ?? usualRoutes[path]
    const { status = 200, headers, body = 'Nothing here.' } = (await route?.()) ?? {}
    response.writeHead(status, { 'content-type': 'text/html', ...headers })
    response.end(typeof body === 'string' || Buffer.isBuffer(body) ? body : JSON.stringify(body))
  }

  function leadIntoRoom({ url, headers }: IncomingMessage, page: Duplex): void {
    page.on('error', () => {})
    if (!room) return void page.destroy()
    const lines = Object.entries(headers).map(([name, value]) => `${name}: ${value}\r\n`)
    const push = connect(Number(new URL(room.platform.url).port), '127.0.0.1')
    push.on('error', () => {}).on('close', () => page.destroy())
    page.on('close', () => push.destroy())
    push.write(`GET ${url} HTTP/1.1\r\n${lines.join('')}\r\n`)
    page.pipe(push).pipe(page)
  }

  const servers = [
    createServer(answer),
    createSecureServer(createCertificate(), answer).on('upgrade', leadIntoRoom),
  ]
  await Promise.all(servers.map(server => once(server.listen(0, '127.0.0.1'), 'listening')))
  const [plain, secure] = servers.map(server => `127.0.0.1:${(server.address() as AddressInfo).port}`)

  const rules = ['*.tiktok.com', '*.example'].map(host => `MAP ${host} ${secure}`).join(',')
  const flags = `--host-resolver-rules='${rules}' --no-proxy-server --ignore-certificate-errors`
  const browser = join(process.env.ZINTRA_USER_DATA_ROOT!, `browser-of-${secure!.split(':')[1]}.sh`)
  writeFileSync(browser, `#!/bin/sh\nexec '${findBrowser()}' "$@" ${flags}\n`, { mode: 0o755 })
  Object.assign(process.env, {
    ZINTRA_BROWSER: browser,
    ZINTRA_TEST_SITE: `http://${plain}`,
    NODE_OPTIONS: `--import=${new URL('site-fetch.ts', import.meta.url)}`,
  })

  const site = {
    /** By path. They go before the usual ones. */
    routes: {} as Record<string, Route>,
    /** By host: the origin on loopback of a service that answers in its name. */
    services: {} as Record<string, string>,
    requests,
    typed,
    livePage,
    fetch: fetchFromSite(`http://${plain}`, fetch),
    count: (path: string) => requests.filter(request => request.path === path).length,
    /** Keeps the usual answer back until the function is called. */
    hold(path: string): () => void {
      const { promise, resolve } = Promise.withResolvers<void>()
      site.routes[path] = () => promise.then(usualRoutes[path]!)
      return resolve
    },
    reset(): void {
      site.routes = {}
      requests.length = 0
      typed.length = 0
    },
    close(): void {
      for (const server of servers) server.close().closeAllConnections()
    },
  }
  return site
}
