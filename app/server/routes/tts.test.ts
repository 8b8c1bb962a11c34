import { expect, test } from 'vitest'
import { ttsDefaults } from '#contracts/settings/tts.ts'
import { call } from '#test/http-call.ts'
import { startLocalServer } from '#test/local-server.ts'

const { port, settings, engagement } = await startLocalServer()
const save = (body: unknown, headers = {}) => call(port, '/api/tts/settings', { body, headers })

test('a save resets what it leaves out, but for the special users', async () => {
  const specialUsers = [{ username: 'anna', allowed: true, voice: 'Bella' }]
  await save({ enabled: true, volume: 5, specialUsers })
  const { body } = await save({ tts: { enabled: false } })
  expect(body).toEqual({ status: 'ok', tts: { ...ttsDefaults, specialUsers } })
})

test.each([
  [415, '{"enabled":false}', { 'content-type': 'text/plain' }],
  [400, '', {}],
  [400, [], {}],
  [400, { tts: 'off' }, {}],
  [413, { voice: 'x'.repeat(30_000) }, {}],
  [403, {}, { origin: 'https://elsewhere.example' }],
])('a save refused with %i changes nothing', async (status, body, headers) => {
  const stored = (await save({ enabled: true, volume: 5 })).body.tts
  expect(await save(body, headers)).toEqual({ status, body: { error: expect.any(String) } })
  expect(settings.getSettings().tts).toEqual(stored)
})

test.each([
  [400, 'Text is required', { text: '   ' }],
  [503, 'TTS engine unavailable', { text: 'Hallo', voice: 'google-de-male' }],
])('the voice test answers %i, %s', async (status, error, body) => {
  expect(await call(port, '/api/tts/test', { body })).toEqual({ status, body: { error } })
})

test('the test line needs no permission but waits out the cooldown, which a reset ends', async () => {
  await save({ enabled: true, voice: 'google-de-male', spam: { userCooldown: 3600 } })
  const speak = async () => (await call(port, '/engagement/test/tts', { body: {} })).body
  const { payload, state } = await speak()
  expect(payload).toMatchObject({ text: 'This is a test from Zintra', user: { username: 'TestViewer' } })
  expect(state.ttsQueue).toEqual([payload])
  expect(await speak()).toMatchObject({ status: 'ignored', payload: null })
  engagement.reset()
  expect(engagement.getState().ttsQueue).toEqual([])
  expect(await speak()).toMatchObject({ status: 'ok' })
})
