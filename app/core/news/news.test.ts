import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, expect, test, vi } from 'vitest'
import { createNews } from './news.ts'

let answer = { status: 200, body: '' }
let lastAsked = ''
const hosts = createServer((request, response) => {
  lastAsked = request.url!
  response.writeHead(answer.status).end(answer.body)
}).listen(0, '127.0.0.1')
await once(hosts, 'listening')
afterAll(() => void hosts.close())

const FALLBACK = 'https://discord.gg/fallback'
const news = createNews({
  installedVersion: '1.0.0',
  addresses: { site: 'https://maker.test', downloadHost: 'files.maker.test', invite: FALLBACK },
  fetch: (address, options) =>
    fetch(
      String(address).replace('https:/', `http://127.0.0.1:${(hosts.address() as AddressInfo).port}`),
      options,
    ),
})

function serve(body: unknown, status = 200) {
  answer = { status, body: typeof body === 'string' ? body : JSON.stringify(body) }
  return news
}

const FILE = { show: true, title: 'New', body: '', version: '0.5.0', url: 'https://files.maker.test/a.exe' }
const shown = (fields: object) => expect.objectContaining(fields)
const lines = [...'abcdefghij']

test.each([
  [{}, shown({ mode: 'update', download: { url: FILE.url, label: 'Download' } })],
  [{ show: 'true' }, undefined],
  [{ title: 'x'.repeat(81) }, undefined],
  [{ version: '1.0.0' }, undefined],
  [{ mode: 'whatsnew' }, undefined],
  [{ mode: 'whatsnew', version: '1.0.0' }, shown({ mode: 'whatsnew', download: undefined })],
  [{ url: 'http://files.maker.test/a.exe' }, shown({ download: undefined })],
  [{ url: 'https://files.maker.test:8443/a.exe' }, shown({ download: undefined })],
  [
    { details: { kicker: 'x'.repeat(41), changelog: ['x'.repeat(121), '', 7, ...lines] } },
    shown({ kicker: undefined, changelog: lines.slice(0, 8) }),
  ],
])('announcement %#', async (changes, announcement) => {
  expect(await serve({ ...FILE, ...changes }).getAnnouncement()).toEqual({ failed: false, announcement })
  expect(lastAsked).toMatch(/^\/files\.maker\.test\/announcement\.json\?t=\d+$/)
})

test.each([
  [FILE, 503],
  ['<html>', 200],
])('a failure is told from an empty answer %#', async (body, status) => {
  expect(await serve(body, status).getAnnouncement()).toEqual({ failed: true })
  expect(await news.getCommunity()).toEqual({ online: null, invite: FALLBACK })
  expect(await news.getArticles()).toEqual([])
})

test.each([
  [{ presence_count: 7, instant_invite: 'https://discord.com/invite/a' }, 7, 'https://discord.com/invite/a'],
  [{ presence_count: '7', instant_invite: 'https://discord.gg.evil.test/a' }, 0, FALLBACK],
])('community %#', async (widget, online, invite) => {
  expect(await serve(widget).getCommunity()).toEqual({ online, invite })
})

test('articles stay on the site, and there are twelve at most', async () => {
  const good = { href: '/help', title: 'Help', excerpt: 'x'.repeat(300), image: '//evil.test/a.png' }
  const bad = [
    null,
    { title: 'No link' },
    { ...good, href: 'https://evil.test' },
    { ...good, title: 'x'.repeat(121) },
  ]
  const article = {
    href: 'https://maker.test/help',
    title: 'Help',
    excerpt: 'x'.repeat(240),
    date: '',
    author: '',
    alt: '',
  }
  expect(await serve([...bad, ...Array(20).fill(good)]).getArticles()).toEqual(Array(12).fill(article))
})

test('nobody is asked while the addresses are placeholders', async () => {
  const fetch = vi.fn()
  const addresses = { site: 'https://a.example', downloadHost: 'b.example', invite: 'https://c.example' }
  const idle = createNews({ fetch, installedVersion: '1.0.0', addresses })
  const answers = await Promise.all([idle.getAnnouncement(), idle.getCommunity(), idle.getArticles()])
  expect(answers).toEqual([{ failed: true }, null, []])
  expect(fetch).not.toHaveBeenCalled()
})
