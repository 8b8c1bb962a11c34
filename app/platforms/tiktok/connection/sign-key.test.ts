import { expect, onTestFinished, test, vi } from 'vitest'
import { type Answer, startHost, type Trouble } from '#test/live-room/host.ts'
import { createManualClock } from '#test/manual-clock.ts'
import manifest from '../../../../package.json' with { type: 'json' }
import { createSignKeys } from './sign-key.ts'

const STREAMER = { tiktokOpenId: 'open-1', tiktokUsername: 'streamer' }
const keyAnswer = (apiKey: string) => ({ body: { apiKey } })

/** Over a backend that gives these answers in turn. */
async function start(...answers: Array<Answer | Trouble>) {
  const backend = await startHost({ answer: () => answers.shift()!, refuseSocket: () => 404, welcome() {} })
  onTestFinished(backend.close)
  vi.stubEnv('ZINTRA_BACKEND_URL', backend.url)
  const { clock, advance } = createManualClock()
  const registerSecret = vi.fn()
  const keys = createSignKeys({ ...clock, fetch, machineId: 'machine-1', registerSecret })
  return {
    ...keys,
    get: () => keys.getSignApiKey(STREAMER),
    advance,
    registerSecret,
    requests: backend.requests,
  }
}

test('callers share one request, and its key for five minutes', async () => {
  const { get, advance, requests, registerSecret } = await start(keyAnswer(' first '), keyAnswer('second'))
  expect(await Promise.all([get(), get()])).toEqual(['first', 'first'])
  expect(registerSecret).toHaveBeenCalledWith('first')
  expect(requests.map(({ path, body }) => [path, JSON.parse(body)])).toEqual([
    ['/api/signing/tiktok-jwt', { ...STREAMER, machineId: 'machine-1', appVersion: manifest.version }],
  ])
  advance(299_999)
  expect(await get()).toBe('first')
  advance(1)
  expect(await get()).toBe('second')
})

test.each<[string, Answer | Trouble, string[]]>([
  ['a refusal', 429, ['[TIKTOK] Sign key fetch failed: status 429']],
  ['an answer without a key', { body: {} }, []],
  ['a bare key', { body: 'secret' }, ['[TIKTOK] Sign key fetch error: the answer is not JSON']],
  ['5 s of silence', 'hang', ['[TIKTOK] Sign key fetch error: This operation was aborted']],
])('%s gives no key, and is not remembered', async (_name, answer, logged) => {
  const log = vi
    .spyOn(console, 'error')
    .mockClear()
    .mockImplementation(() => {})
  const { get, advance, requests } = await start(answer, keyAnswer('later'))
  const key = get()
  await vi.waitUntil(() => requests.length)
  if (answer === 'hang') advance(5000)
  expect([await key, log.mock.calls.flat()]).toEqual([null, logged])
  expect(await get()).toBe('later')
})

test('a request begun before an invalidation does not refill the cache', async () => {
  const { get, invalidate } = await start(keyAnswer('refused'), keyAnswer('fresh'))
  const early = get()
  invalidate()
  await early
  expect(await get()).toBe('fresh')
})

test('while there is no backend, none is asked', async () => {
  const { getSignApiKey } = await start()
  vi.stubEnv('ZINTRA_BACKEND_URL', '')
  const fetchImpl = vi.fn()
  expect(await getSignApiKey({ ...STREAMER, fetchImpl })).toBeNull()
  expect(fetchImpl).not.toHaveBeenCalled()
})
