import { once } from 'node:events'
import { createServer, request as forward, type IncomingMessage, type ServerResponse } from 'node:http'
import { createServer as createSecureServer } from 'node:https'
import { type AddressInfo, connect } from 'node:net'
import type { Duplex } from 'node:stream'
import { addBrowserFlags } from '../programs.ts'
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

/** Without an answer the usual one follows. */
type Route = (request: IncomingMessage) => Answer | undefined | Promise<Answer | undefined>

const ROOM_CHECK = '/api-live/user/room/'
const GIFT_LIST = '/webcast/gift/list/'
const LIVE = '/@streamer/live'

/** The platform's own services, which the room plays. */
const isService = (path: string) => /^\/(api-live|webcast)\//.test(path)

/** Once, and from then on the usual answer. */
function onlyOnce(answer: Answer): Route {
  let isDone = false
  return () => {
    if (isDone) return undefined
    isDone = true
    return answer
  }
}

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
    [LIVE]: () => livePage(CHAT_EDITOR),
  }
  const challenge: Answer = { body: '<!doctype html><title>Security check</title>' }
  /** What the real site may do instead of what we expect of it. */
  const misdeeds = {
    'refuses the room check': { [ROOM_CHECK]: () => ({ status: 403 }) },
    'answers the room check with a challenge': { [ROOM_CHECK]: () => challenge },
    'tells only a signed-in browser that the room is live': {
      [ROOM_CHECK]: ({ headers }) => {
        if (!headers['sec-fetch-site']) return { status: 403 }
        const isStranger = !headers.cookie?.includes(COOKIES.sessionid)
        return isStranger ? { body: { statusCode: 0, data: { user: { status: 4 } } } } : undefined
      },
    },
    'sends the live page away once': { [LIVE]: onlyOnce({ status: 302, headers: { location: '/live' } }) },
    'moves the live page on once': {
      [LIVE]: onlyOnce(livePage(`<script>history.pushState(0, '', '/live')</script>`)),
    },
    'refuses the gift list': { [GIFT_LIST]: () => ({ status: 403 }) },
  } satisfies Record<string, Record<string, Route>>

  async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { url: path = '', headers: seen } = request
    const host = String(seen['x-forwarded-host'] ?? seen.host)
    requests.push({ host, path, cookie: seen.cookie ?? '', userAgent: seen['user-agent'] ?? '' })
    if (site.services[host]) return handOn(site.services[host], request, response)
    const sent = Buffer.concat(isService(path) ? [] : await request.toArray().catch(() => []))
    if (path === '/typed') typed.push(String(sent))
    const [pathname = ''] = path.split('?')
    const reply = (await site.routes[pathname]?.(request)) ?? (await usualRoutes[pathname]?.(request))
    if (!reply && room && isService(path)) return handOn(room.platform.url, request, response)
    const { status = 200, headers, body = 'Nothing here.' } = reply ?? {}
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
  // Or they could close a kept connection just as that is used again.
  for (const server of servers) server.keepAliveTimeout = 0
  await Promise.all(servers.map(server => once(server.listen(0, '127.0.0.1'), 'listening')))
  const [plain, secure] = servers.map(server => `127.0.0.1:${(server.address() as AddressInfo).port}`)

  const rules = ['*.tiktok.com', '*.example'].map(host => `MAP ${host} ${secure}`).join(',')
  addBrowserFlags(`--host-resolver-rules=${rules}`, '--no-proxy-server', '--ignore-certificate-errors')
  Object.assign(process.env, {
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
      site.routes[path] = () => promise.then(() => undefined)
      return resolve
    },
    misbehave(how: keyof typeof misdeeds): void {
      site.routes = misdeeds[how]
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
