import { expect, test, vi } from 'vitest'
import { createManualClock } from '#test/manual-clock.ts'
import { linkTo, MP3, type Reply, redirectTo, replies, startVoiceServices } from '#test/voices/services.ts'
import { createTtsEvents } from '../../../diagnostics/tts-events.ts'
import { createGoogleEngine } from './google-voice-engine.ts'
import { looksLikeMp3 } from './mp3.ts'
import { createStreamlabsEngine } from './streamlabs-voice-engine.ts'

const GOOGLE = '/speech-api/v2/synthesize'
const SPEAK = '/polly/speak'
const CLIP = '/clip'

async function startEngines({
  apiKey = 'their-key',
  fetch = undefined as typeof globalThis.fetch | undefined,
} = {}) {
  const services = await startVoiceServices()
  const { clock, advance } = createManualClock()
  const events = createTtsEvents(clock)
  const deps = { ...clock, events, fetch: fetch ?? services.fetch }
  const google = createGoogleEngine({ ...deps, readApiKey: () => apiKey })
  const streamlabs = createStreamlabsEngine(deps)
  return {
    ...services,
    advance,
    google: (text = 'hello', voice = 'google-male') => google.synthesize(text, voice),
    streamlabs: (text = 'hello', voice = 'streamlabs-brian') => streamlabs.synthesize(text, voice),
    recorded: () =>
      events
        .snapshot()
        .records.map(({ event, reason, status }) => [reason ?? event, status ?? ''].join(' ').trim()),
  }
}

test('each service is asked in its own form, for as much text as it takes', async () => {
  const { google, streamlabs, requests } = await startEngines()
  expect(await google(` a & ${'b'.repeat(600)}`, ' GOOGLE-FI ')).toEqual(MP3)
  expect(await streamlabs(` a & ${'b'.repeat(400)}`, 'streamlabs-celine')).toEqual(MP3)
  expect(requests.map(({ method, url }) => `${method} ${url}`)).toEqual([
    `GET https://www.google.com${GOOGLE}?key=their-key&enc=mpeg&lang=fi-FI&text=a+%26+${'b'.repeat(496)}&speed=0.50&pitch=0.50&rate=48000&gender=female`,
    'POST https://streamlabs.com/polly/speak',
    'GET https://polly.streamlabs.com/clip',
  ])
  expect(requests[1]).toMatchObject({
    body: `voice=Celine&text=a+%26+${'b'.repeat(296)}`,
    referer: 'https://streamlabs.com',
  })
})

test('without a key, a text or a voice of its own an engine asks nobody and records nothing', async () => {
  const { google, streamlabs, requests, recorded } = await startEngines({ apiKey: '' })
  expect(await Promise.all([google(), streamlabs('  '), streamlabs('hello', 'google-male')])).toEqual([
    null,
    null,
    null,
  ])
  expect([requests, recorded()]).toEqual([[], []])
})

test.each<[string, string, Reply, string[]]>([
  [GOOGLE, '429', replies.tooMany, ['http 429']],
  [GOOGLE, 'HTML labelled as audio', replies.htmlAsAudio, ['non-audio']],
  [GOOGLE, 'audio labelled as HTML', replies.mp3AsHtml, ['non-audio']],
  [GOOGLE, 'no bytes', replies.empty, ['empty']],
  [GOOGLE, 'a cut connection', replies.cut, ['error']],
  [SPEAK, '429', replies.tooMany, ['rate-limited 429', 'streamlabs_rest']],
  [SPEAK, 'no JSON', replies.htmlAsAudio, ['non-audio']],
  [SPEAK, 'no success', linkTo('https://polly.streamlabs.com/clip', false), ['non-audio']],
  [SPEAK, 'a link without encryption', linkTo('http://polly.streamlabs.com/clip'), ['non-audio']],
  [SPEAK, 'a link to the bare domain', linkTo('https://streamlabs.com/clip'), ['non-audio']],
  [SPEAK, 'a foreign link', linkTo('https://polly.streamlabs.com.evil.example/clip'), ['non-audio']],
  [CLIP, '429', replies.tooMany, ['http 429']],
  [CLIP, 'HTML labelled as audio', replies.htmlAsAudio, ['non-audio']],
  [CLIP, 'a foreign redirect', redirectTo('http://127.0.0.1:1/elsewhere'), ['non-audio']],
])('%s answers with %s', async (path, _, answer, expected) => {
  const { google, streamlabs, reply, requests, recorded } = await startEngines()
  reply[path] = answer
  expect(await (path === GOOGLE ? google() : streamlabs())).toBeNull()
  expect(recorded()).toEqual(expected)
  expect(requests).toHaveLength(path === CLIP ? 2 : 1)
})

test("a redirect among the service's own hosts is followed", async () => {
  const { streamlabs, reply } = await startEngines()
  reply[CLIP] = redirectTo('https://cdn.streamlabs.com/moved')
  reply['/moved'] = replies.mp3
  expect(await streamlabs()).toEqual(MP3)
})

test.each([
  ['google', GOOGLE, 4000],
  ['streamlabs', CLIP, 6000],
] as const)('%s is given up when its body stalls', async (name, path, limitMs) => {
  const engines = await startEngines()
  engines.reply[path] = replies.stalledBody
  const clip = engines[name]()
  await vi.waitUntil(() => engines.requests.at(-1)?.url.pathname === path)
  engines.advance(limitMs)
  expect(await clip).toBeNull()
  expect(engines.recorded()).toEqual(['timeout'])
})

test('a request that does not heed the abort is left behind', async () => {
  const { google, advance, recorded } = await startEngines({ fetch: () => new Promise(() => {}) })
  const clip = google()
  advance(5000)
  expect(await clip).toBeNull()
  expect(recorded()).toEqual(['timeout'])
})

test('three failures in a row bring a minute of rest; the key is in no line', async () => {
  const warn = vi.spyOn(console, 'warn').mockClear()
  const { google, reply, requests, advance, recorded } = await startEngines()
  const { broken, mp3, cut } = replies
  for (const answer of [broken, broken, mp3, cut, broken, broken]) {
    reply[GOOGLE] = answer
    await google()
  }
  expect(recorded()).toEqual(['http 500', 'http 500', 'error', 'http 500', 'http 500', 'google_rest'])
  expect(warn.mock.calls.flat().slice(2)).toEqual([
    '[tts] google failed reason=error ms=0',
    '[tts] google failed reason=http status=500 ms=0',
    '[tts] google failed reason=http status=500 ms=0',
    '[tts] google resting for 60s after repeated failures',
  ])

  reply[GOOGLE] = mp3
  advance(59_999)
  expect(await google()).toBeNull()
  expect(requests).toHaveLength(6)
  advance(1)
  expect(await google()).toEqual(MP3)
})

test('a burst reaches Streamlabs five seconds apart, and ends at its first 429', async () => {
  const { streamlabs, reply, requests, advance, recorded } = await startEngines()
  const [first, second, third, fourth] = ['one', 'two', 'three', 'four'].map(text => streamlabs(text))
  expect([await first, await fourth]).toEqual([MP3, null])
  expect(requests).toHaveLength(2)

  reply[SPEAK] = replies.tooMany
  advance(5000)
  await second
  advance(5000)
  await third
  advance(114_999)
  await streamlabs('too early')
  advance(1)
  await streamlabs('five')
  expect(requests.flatMap(({ body }) => new URLSearchParams(body).getAll('text'))).toEqual([
    'one',
    'two',
    'five',
  ])
  expect(recorded().slice(0, 3)).toEqual(['busy', 'rate-limited 429', 'streamlabs_rest'])
})

test.each([
  ['fffb9000', true],
  ['fffb90', false],
  ['fffb0000', false],
  ['fffbf000', false],
  ['fffb9c00', false],
  ['ffeb9000', false],
  ['fff99000', false],
  [`49443304000000000110${'00'.repeat(144)}fffb9000`, true],
  [`49443304001000000010${'00'.repeat(26)}fffb9000`, true],
  [`49443304000000000080${'00'.repeat(128)}fffb9000`, false],
  ['49443304000000000000', false],
])('the bytes of case %# are told from an MP3', (hex, expected) => {
  expect(looksLikeMp3(Buffer.from(hex, 'hex'))).toBe(expected)
})
