import { once } from 'node:events'
import type { AddressInfo } from 'node:net'
import express, { Router } from 'express'
import { expect, onTestFinished, test, vi } from 'vitest'
import { Refusal } from '#contracts/api.ts'
import { validationError } from '#contracts/settings/validation-error.ts'
import { ask, createAsk } from '#overlay/shared/ask.ts'
import { answer } from './answer.ts'
import { answerError } from './json-body.ts'

async function serve() {
  const router = Router()
  const server = express().use(router, answerError).listen(0, '127.0.0.1')
  await once(server, 'listening')
  const stop = () => server.close().closeAllConnections()
  onTestFinished(stop)
  const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  return { router, stop, ask: createAsk({ origin, headers: { 'x-always': 'a' } }) }
}

test('params, query, body and headers arrive as the page gave them', async () => {
  const { router, ask } = await serve()
  const echo = (input: unknown, { params, query, headers }: express.Request) =>
    ({ input, params, query, headers }) as never
  answer(router, 'GET /catalog/tiktok-gifts', echo)
  answer(router, 'POST /simulate/:type', echo)

  const found = await ask('GET /catalog/tiktok-gifts', { q: 'a&b=#ü', limit: 0, sort: undefined })
  expect(found).toHaveProperty('input', { q: 'a&b=#ü', limit: '0' })
  const options = { headers: { 'x-once': 'b' }, query: { force: true } }
  expect(await ask('POST /simulate/:type', { type: '../a?b' }, { coins: 5 }, options)).toMatchObject({
    input: { coins: 5 },
    params: { type: '../a?b' },
    query: { force: 'true' },
    headers: { 'x-always': 'a', 'x-once': 'b' },
  })
})

test.each([
  [
    new Refusal(409, 'Already running', { state: { round: 2 } }),
    409,
    'Already running',
    { state: { round: 2 } },
  ],
  [validationError('A name is needed.'), 400, 'A name is needed.', {}],
  [new Error('/home/somebody is full'), 500, 'Internal Server Error', {}],
])('a handler that fails with %s is a refusal in the page', async (thrown, status, message, fields) => {
  const logged = vi.spyOn(console, 'error').mockReturnValue()
  onTestFinished(() => logged.mockRestore())
  const { router, ask } = await serve()
  answer(router, 'POST /engagement/reset', () => Promise.reject(thrown))
  const refusal = await ask('POST /engagement/reset').catch(error => error)
  expect(refusal).toBeInstanceOf(Refusal)
  expect([refusal.status, refusal.message, refusal.fields]).toEqual([status, message, fields])
})

test('what is no answer of a route is never taken for one', async () => {
  const { router, stop, ask } = await serve()
  router.get('/settings', (_request, response) => response.send('<html>'))
  await expect(ask('GET /settings')).rejects.toThrow('Zintra is not answering')
  await expect(ask('GET /engagement/state')).rejects.toMatchObject({ status: 404 })

  const leaving = new AbortController()
  router.post('/engagement/reset', () => leaving.abort())
  const given = ask('POST /engagement/reset', undefined, { signal: leaving.signal })
  await expect(given).rejects.toMatchObject({ name: 'AbortError' })

  stop()
  await expect(ask('GET /settings')).rejects.toThrow('Zintra is not answering')
})

test('a save outlives its page only while its bytes fit what browsers allow', async () => {
  const { router, ask } = await serve()
  answer(router, 'POST /settings', () => ({ status: 'ok' }))
  const sent = vi.spyOn(globalThis, 'fetch')
  onTestFinished(() => sent.mockRestore())
  for (const letter of ['a', '語']) await ask('POST /settings', { tiktokUsername: letter.repeat(30_000) })
  expect(sent.mock.calls.map(([, init]) => init?.keepalive)).toEqual([true, false])
})

/** Never runs: the type check fails as soon as one of these mistakes compiles. */
async function _mistakes(router: Router) {
  // @ts-expect-error no such route
  await ask('POST /no-such-route')
  // @ts-expect-error misspelt section
  await ask('POST /settings', { tiktokUsernme: 'a' })
  // @ts-expect-error misspelt setting beside a good one
  await ask('POST /settings', { chatFeedOverlay: { enabled: true, shoPfp: true } })
  // @ts-expect-error the body is missing
  await ask('POST /settings')
  // @ts-expect-error the path has another param
  await ask('GET /catalog/tiktok-gifts/:giftId', { id: '1' })
  const settings = await ask('GET /settings')
  // @ts-expect-error pages get no secret
  console.log(settings.twitch.oauthToken)
  // @ts-expect-error wrong answer
  answer(router, 'POST /engagement/reset', async () => ({ status: 'done' }))
  // @ts-expect-error a refusal is thrown, not returned
  answer(router, 'POST /engagement/reset', () => ({ error: 'No' }))
  // @ts-expect-error the body is unknown until it has been read
  answer(router, 'POST /settings', body => ({ status: 'ok', streamInteractions: body.streamInteractions }))
}
