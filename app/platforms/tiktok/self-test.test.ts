import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import type { SelfTestResult } from '#contracts/features/diagnostics.ts'
import type { SettingsPatch } from '#contracts/settings/settings.ts'
import { settings } from '#core/settings/store.ts'
import { createEngines, type World } from '#server/engines.ts'
import { startHost, type Trouble } from '#test/live-room/host.ts'
import { type LiveRoom, type RoomState, startLiveRoom } from '#test/live-room/room.ts'

/** The self-test as the engines make it, with the real client before a room that is broken one way at a time. */

const NOBODY = {
  tiktokUsername: '@Streamer',
  tiktokSign: { apiKey: '' },
  tiktokSessionId: '',
  tiktokTargetIdc: '',
  tiktokIdentity: { openId: '' },
  backendBaseUrl: '',
}
const OWN_KEY = { tiktokSign: { apiKey: 'own-key' } }
const SIGNED_IN = { tiktokSessionId: 'session', tiktokTargetIdc: 'idc', tiktokIdentity: { openId: 'open-1' } }

/** Never asked: the self-test opens no page. */
const shell = { createTikTokPageSource: vi.fn(), sendTikTokChat: vi.fn() }
/** The rest of the internet answers without being asked. */
const onLoopback: typeof fetch = (url, init) =>
  new URL(String(url)).hostname === '127.0.0.1' ? fetch(url, init) : Promise.resolve(new Response())

let room: LiveRoom
beforeEach(async () => {
  for (const level of ['log', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue()
  room = await startLiveRoom()
  const chatter = setInterval(() => room.chat('anna', 'hello'), 20)
  onTestFinished(() => clearInterval(chatter))
})
afterEach(() => room.close())

function enginesFor(account: object, world: Partial<World> = {}) {
  settings.updateSettings({ ...NOBODY, ...account } as SettingsPatch)
  const engines = createEngines({
    settings,
    broadcast() {},
    databasePath: ':memory:',
    fetch: onLoopback,
    fetchAvailableGifts: async () => [],
    ...world,
  })
  onTestFinished(engines.close)
  return engines
}

/** The step that ended the run, with its outcome. */
function endOf({ steps, verdict }: SelfTestResult): string {
  const step = steps.find(({ state, code }) => state === verdict.state && code === verdict.code)
  return `${step?.id ?? 'all'} ${verdict.state} ${verdict.code}`
}

// biome-ignore format: a table
test.each<[Partial<RoomState>, string]>([
  [{}, 'all pass all_checks_passed'],
  [{ lookups: 503 }, 'tiktok_reachable inconclusive tiktok_unreachable'],
  [{ lookups: 403 }, 'username inconclusive unknown'],
  [{ exists: false }, 'username fail handle_not_found'],
  [{ live: false }, 'live_stream not_testable not_live'],
  [{ signing: 429 }, 'stream_authorization fail sign_rate_limited'],
  [{ signing: 402 }, 'stream_authorization fail sign_plan_required'],
  [{ signing: 401 }, 'stream_authorization fail sign_key_refused'],
  [{ signing: 503 }, 'stream_authorization fail sign_server_error'],
  [{ signing: 'hang' }, 'stream_authorization fail sign_server_error'],
  [{ pushSocket: 403 }, 'event_socket fail ws_auth_failed'],
  [{ pushSocket: 404 }, 'event_socket fail ws_rejected'],
  [{ pushUrl: 'ws://127.0.0.1:1/push' }, 'event_socket fail ws_rejected'],
  [{ pushSocket: 'hang' }, 'event_socket fail ws_timeout'],
])('a room with %j ends in "%s", and no socket is left', async (trouble, end) => {
  Object.assign(room.state, trouble)
  expect(endOf(await enginesFor(OWN_KEY).selfTest.run())).toBe(end)
  await expect.poll(room.listeners).toBe(0)
})

test('a blocked neutral site is no outage while TikTok answers', async () => {
  const publicFetch: typeof fetch = async url =>
    String(url).startsWith(room.platform.url) ? fetch(url) : Response.error()
  const { steps } = await enginesFor({}, { publicFetch }).selfTest.run()
  expect(steps[0]).toMatchObject({ state: 'pass', code: 'reachable_via_dependency' })
})

describe('a wait that runs out', () => {
  /** Lets the self-test's own limits of this length end as soon as `isStuck` holds. */
  function impatientWith(limitMs: number, isStuck: () => boolean): Partial<World> {
    const patched = (run: () => void, ms: number) => {
      if (ms === limitMs) vi.waitUntil(isStuck).then(run, run)
      return setTimeout(run, ms)
    }
    return { setTimeout: patched as typeof setTimeout }
  }
  const answering = async () => new Response()

  test('at the first probes means that there is no internet', async () => {
    const world = { ...impatientWith(5000, () => true), publicFetch: () => new Promise<Response>(() => {}) }
    const result = await enginesFor(OWN_KEY, world).selfTest.run()
    expect(endOf(result)).toBe('internet fail internet_timeout')
    expect(result.steps.slice(1).map(({ code }) => code)).toEqual(Array(8).fill('dependency_not_met'))
  })

  test('at the lookup blames no username', async () => {
    room.state.lookups = 'hang'
    const world = {
      ...impatientWith(20_000, () => room.platform.requests.length > 0),
      publicFetch: answering,
    }
    expect(endOf(await enginesFor(OWN_KEY, world).selfTest.run())).toBe(
      'username inconclusive username_probe_timeout',
    )
  })

  test('in a silent room leaves delivery unverified', async () => {
    room.chat = () => {}
    const result = await enginesFor(
      OWN_KEY,
      impatientWith(8000, () => true),
    ).selfTest.run()
    expect(endOf(result)).toBe('event_delivery not_testable event_sample_timeout')
  })
})

// biome-ignore format: a table
test.each<[string, object, Partial<World>, string]>([
  ['nothing', {}, { shell }, 'tiktok_login not_testable identity_pending'],
  ['no username', { ...OWN_KEY, tiktokUsername: '' }, {}, 'username fail handle_invalid'],
  ['a login', SIGNED_IN, { shell }, 'signing_key not_testable live_page_in_use'],
  ['a login but no browser', SIGNED_IN, {}, 'signing_key fail sign_key_unavailable'],
])('without a backend, a streamer with %s is told what holds, and nobody is asked', async (_name, account, world, end) => {
  const result = await enginesFor(account, world).selfTest.run()
  expect(endOf(result)).toBe(end)
  expect(result.meta.backendRequests).toBe(0)
  expect(room.signer.requests).toEqual([])
})

test('a live page that keeps failing is not taken for a way into the stream', async () => {
  const createTikTokPageSource = vi.fn(() => {
    throw new Error('No window')
  })
  const { tiktok, selfTest } = enginesFor(SIGNED_IN, { shell: { ...shell, createTikTokPageSource } })
  tiktok.connect()
  await expect.poll(() => createTikTokPageSource.mock.calls.length).toBeGreaterThanOrEqual(2)
  expect(endOf(await selfTest.run())).toBe('signing_key fail sign_key_unavailable')
})

// biome-ignore format: a table
test.each<[object, Record<string, Trouble>, string, number]>([
  [SIGNED_IN, {}, 'all pass all_checks_passed', 2],
  [SIGNED_IN, { '/api/signing/tiktok-jwt': 429 }, 'signing_key fail sign_key_unavailable', 2],
  [{ ...SIGNED_IN, ...OWN_KEY }, {}, 'all pass all_checks_passed', 1],
  [{ ...SIGNED_IN, ...OWN_KEY }, { '/health': 500 }, 'signing_key fail sign_key_unavailable', 1],
  [OWN_KEY, {}, 'tiktok_login not_testable identity_pending', 1],
])('with a backend: case %#', async (account, troubles, end, requests) => {
  const backend = await startHost({
    answer: ({ path }) => troubles[path] ?? { body: { apiKey: 'vended-key' } },
    refuseSocket: () => 404,
    welcome() {},
  })
  onTestFinished(backend.close)
  const result = await enginesFor({ ...account, backendBaseUrl: backend.url }, { shell }).selfTest.run()
  expect(endOf(result)).toBe(end)
  expect([result.meta.backendRequests, backend.requests.length]).toEqual([requests, requests])
})

test('an earlier result is not repeated once the main connection tells of other trouble', async () => {
  room.state.signing = 429
  const { selfTest, tiktok } = enginesFor(OWN_KEY)
  expect(endOf(await selfTest.run())).toBe('stream_authorization fail sign_rate_limited')
  Object.assign(room.state, { signing: null, pushSocket: 403 })
  expect((await selfTest.run()).meta.reused).toBe(true)
  tiktok.connect()
  await expect.poll(() => tiktok.getStatus()?.detail).toBe('ws_auth_failed')
  expect(endOf(await selfTest.run())).toBe('event_socket fail ws_auth_failed')
})

test('a stream that has just begun is found, though the main connection spares the key for a minute', async () => {
  Object.assign(room.state, { live: false, challenge: 'site' })
  const { selfTest, tiktok } = enginesFor(OWN_KEY)
  tiktok.connect()
  await expect.poll(() => tiktok.getStatus()?.detail).toBe('not_live')
  room.state.live = true
  expect(endOf(await selfTest.run())).toBe('all pass all_checks_passed')
})

test('callers share one client for a minute, and the main connection never notices', async () => {
  let time = Date.now()
  const { selfTest, tiktok, diagnostics } = enginesFor(OWN_KEY, { wallNow: () => time })
  const sockets = () => room.platform.requests.filter(({ path }) => path === '/push').length
  tiktok.connect()
  await expect.poll(() => tiktok.getStatus()?.receiving).toBe(true)
  const [mainSocket] = room.platform.sockets
  const [status, { records }] = [tiktok.getStatus(), diagnostics.history.snapshot()]

  const [first, second] = await Promise.all([selfTest.run(), selfTest.run()])
  expect(second).toBe(first)
  time += 10_000
  expect((await selfTest.run()).meta).toMatchObject({ reused: true, cooldownRemainingMs: 50_000 })
  expect(sockets()).toBe(2)
  time += 50_000
  expect((await selfTest.run()).meta.reused).toBe(false)
  expect(sockets()).toBe(3)

  await expect.poll(room.listeners).toBe(1)
  expect(room.platform.sockets.has(mainSocket!)).toBe(true)
  expect(tiktok.getStatus()).toBe(status)
  expect(diagnostics.history.snapshot().records).toEqual(records)
})
