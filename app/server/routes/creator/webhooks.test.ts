import { once } from 'node:events'
import { createServer, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { type CreatorTrigger, SUPPORTED_TRIGGER_EVENTS } from '#contracts/features/creator.ts'
import { DEFAULT_TIMEOUT_MS } from '#core/creator/webhooks.ts'
import { callCreator, design, webhookItem } from '#test/features/creator.ts'
import { call } from '#test/http-call.ts'
import { joinLiveRoom } from '#test/live-room/join.ts'
import { startLocalServer } from '#test/local-server.ts'
import { holdTimers } from '#test/manual-clock.ts'

let received: string[] = []
let held: ServerResponse | undefined
const receiver = createServer(({ method, url = '' }, response) => {
  received.push(`${method} ${url}`)
  if (url === '/hold') held = response
  else response.writeHead(Number(/^\/(\d{3})$/.exec(url)?.[1] ?? 200), { location: '/elsewhere' }).end()
})
await once(receiver.listen(0, '127.0.0.1'), 'listening')
afterAll(() => void receiver.close().closeAllConnections())
const receiverPort = (receiver.address() as AddressInfo).port
const TOOL = `http://127.0.0.1:${receiverPort}`

/** Sees a request as it leaves, so that a test need not wait for one that never comes. */
const publicFetch = vi.fn<typeof fetch>((address, options) =>
  String(address).startsWith('http://127.0.0.1:')
    ? fetch(address, options)
    : Promise.reject(new Error('Not local')),
)
const { timers, advance } = holdTimers(DEFAULT_TIMEOUT_MS)
const server = await startLocalServer({ publicFetch, ...timers })
const room = await joinLiveRoom(server)
const { send, save, putOnScreen, deleteEverything } = callCreator(server.port)
const statusOf = async (id: string) => (await send('GET', `overlays/${id}`)).body.overlay.webhook.lastStatus
const runTest = async (id: string) => (await send('POST', `webhooks/${id}/test`)).body.webhookStatus

/** Messages keep their order, so all before this one have been handled. */
async function expectOnly(...requests: string[]): Promise<void> {
  const { likes } = server.engagement.getState().counters
  room.like('anna')
  await vi.waitUntil(() => server.engagement.getState().counters.likes > likes)
  expect(publicFetch).toHaveBeenCalledTimes(requests.length)
  await expect.poll(() => received.toSorted()).toEqual(requests.toSorted())
}

beforeEach(async () => {
  await deleteEverything()
  received = []
  held = undefined
  publicFetch.mockClear()
})

test('a finished streak sends one GET; tests, simulations and addresses elsewhere send none', async () => {
  await putOnScreen(
    webhookItem('gift', `${TOOL}/gift?from={nickname}&count={repeatCount}`, { event: 'gift' }),
    webhookItem('away', 'http://192.168.1.20/gift', { event: 'gift' }),
  )
  await save(webhookItem('no-screen', `${TOOL}/no-screen`, { event: 'gift' }))
  for (const path of ['/engagement/test/gift', '/simulate/gift']) {
    expect((await call(server.port, path, { body: {} })).status).toBe(200)
  }
  const anna = { handle: 'anna', nickname: 'Anna & Co' }
  for (const repeatCount of [1, 2, 3]) room.gift(anna, { repeatCount, streak: 'running' })
  room.gift(anna, { repeatCount: 3, streak: 'ended' })

  await expectOnly('GET /gift?from=Anna%20%26%20Co&count=3')
  await expect.poll(() => statusOf('gift')).toMatchObject({ state: 'sent' })
  expect(await statusOf('away')).toMatchObject({ state: 'blocked' })
})

test('every change of an item or its Screen counts from the next event', async () => {
  const item = (path: string) => webhookItem('a', TOOL + path, { event: 'share' })
  const { id } = await putOnScreen(item('/old'))
  const steps: Array<[change: () => Promise<unknown>, request?: string]> = [
    [async () => {}, 'GET /old'],
    [() => save(item('/new')), 'GET /new'],
    [() => send('DELETE', `screens/${id}/overlays/a`)],
    [() => send('PUT', `screens/${id}/overlays/a`), 'GET /new'],
    [() => send('DELETE', `screens/${id}`)],
    [() => putOnScreen(item('/last')), 'GET /last'],
    [() => send('DELETE', 'overlays/a')],
  ]
  const expected: string[] = []
  for (const [change, request] of steps) {
    await change()
    room.share('anna')
    if (request) expected.push(request)
    await expectOnly(...expected)
  }
})

test('a first activity fires once a viewer, and their text stays inside its segment', async () => {
  await putOnScreen(webhookItem('first', `${TOOL}/say/{comment}/now`, { event: 'first' }))
  room.chat('anna', 'a/../b')
  room.chat('anna', 'again')
  room.chat('ben', '..')
  room.chat('cleo', '.')
  room.chat('dana', '%2e%2e')
  await expectOnly('GET /say/a%2F..%2Fb/now', 'GET /say/%252e%252e/now')
})

test.each([
  [`${TOOL}/302`, 'sent', 'Local webhook returned HTTP 302.', ['GET /302']],
  [`http://127.1:${receiverPort}/404`, 'failed', 'Local webhook returned HTTP 404.', ['GET /404']],
  [`${TOOL}/hold`, 'failed', 'Local webhook timed out.', ['GET /hold']],
  ['http://127.0.0.1:2/', 'failed', 'Could not reach local webhook.', []],
  ['', 'blocked', 'Webhook URL is empty.', []],
  ['no address', 'blocked', 'Webhook URL is invalid.', []],
  ['ftp://localhost/', 'blocked', 'Webhook URL must use http or https.', []],
  ['http://me:secret@localhost/', 'blocked', 'Webhook URL cannot include credentials.', []],
  ['http://localhost.{username}/', 'blocked', 'Webhook URL must target localhost or 127.0.0.1.', []],
])('the test of "%s" ends as %s: %s', async (url, state, message, requests) => {
  await save(webhookItem('a', url, { event: 'follows' }))
  const testing = runTest('a')
  if (url.endsWith('/hold')) await vi.waitUntil(() => held).then(() => advance(1200))
  const status = await testing
  expect(status).toEqual({ state, message, at: expect.stringMatching(/Z$/) })
  expect(await statusOf('a')).toEqual(status)
  expect(received).toEqual(requests)
})

test('a test fits every trigger, as often as it is run, and is for webhooks only', async () => {
  const rule: CreatorTrigger = { coinThreshold: 100, likeThreshold: 50, command: '!go', specificGift: 'Lion' }
  for (const [index, event] of [...SUPPORTED_TRIGGER_EVENTS, 'first' as const].entries()) {
    const who = (['follower', 'sub', 'mod'] as const)[index % 3]
    await save(webhookItem('a', TOOL, { ...rule, event, who }))
    expect([event, (await runTest('a')).state]).toEqual([event, 'sent'])
  }
  await save(design('b'))
  expect(await send('POST', 'webhooks/b/test')).toEqual({ status: 404, body: { error: 'Webhook not found' } })
})

test('a save and an answer that cross each other both stay', async () => {
  await save(webhookItem('a', `${TOOL}/hold`, { event: 'follows' }))
  const testing = runTest('a')
  await vi.waitUntil(() => held)
  await save(webhookItem('a', `${TOOL}/edited`, { event: 'follows' }))
  held?.end()
  const lastStatus = await testing
  expect((await send('GET', 'overlays/a')).body.overlay.webhook).toEqual({
    url: `${TOOL}/edited`,
    lastStatus,
  })
  await save(webhookItem('a', `${TOOL}/again`, { event: 'follows' }))
  expect(await statusOf('a')).toEqual(lastStatus)
})
