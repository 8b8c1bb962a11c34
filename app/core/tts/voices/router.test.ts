import { existsSync } from 'node:fs'
import { expect, test } from 'vitest'
import { completeClock } from '../../clock.ts'
import { getVoices as getLocalVoices } from './local/local-voices.ts'
import { createGoogleEngine } from './online/google-voice-engine.ts'
import { createStreamlabsEngine } from './online/streamlabs-voice-engine.ts'
import { createVoiceRouter } from './router.ts'

/** Both services are out of reach, and of the local voices only those named speak. */
function createRouter(...working: string[]) {
  const clock = completeClock()
  const deps = {
    ...clock,
    events: { record() {} },
    fetch: () => Promise.reject(new Error('offline')),
    readApiKey: () => 'key',
  }
  const asked: string[] = []
  const router = createVoiceRouter({
    monotonicNow: clock.monotonicNow,
    online: [createGoogleEngine(deps), createStreamlabsEngine(deps)],
    local: {
      findProblem: () => undefined,
      async synthesize(_text, voice) {
        asked.push(voice)
        return working.includes(voice) ? Buffer.from('sound') : null
      },
    },
  })
  return { ...router, asked }
}

test('the catalogues make one list', () => {
  const { getLanguages, getVoices, isKnownVoice, normalizeLanguageCode, engineFor } = createRouter()
  expect(getLanguages()).toHaveLength(39)
  expect(getLanguages().slice(8, 10)).toEqual([
    { code: 'pt-br', label: 'Portuguese (BR)', langCode: 'p', kokoro: true },
    { code: 'am', label: 'Amharic', langCode: '', kokoro: false },
  ])
  expect(new Set(getVoices().map(({ id }) => id)).size).toBe(186)
  expect(
    getVoices(' FR ')
      .map(({ name }) => name)
      .join(),
  ).toBe('Siwis,Céline,Léa,Mathieu,Chantal,Gabrielle,Liam,Remi')
  expect(getVoices('de').map(({ kokoroFallback }) => kokoroFallback)).toEqual(Array(6).fill(false))
  expect(getVoices('xx')).toHaveLength(52)
  expect([' FR ', 'xx'].map(normalizeLanguageCode)).toEqual(['fr', ''])
  expect(['Luna', 'luna', ' GOOGLE-DE-MALE', 'nobody'].map(isKnownVoice)).toEqual([true, false, true, false])
  expect(['google-fi', 'streamlabs-brian', 'nobody'].map(engineFor)).toEqual([
    'google',
    'streamlabs',
    'kokoro',
  ])
})

test('the package brings every local voice', () => {
  const isShipped = (kokoroId: string) => existsSync(`node_modules/kokoro-js/voices/${kokoroId}.bin`)
  expect(getLocalVoices().filter(({ kokoroId }) => !isShipped(kokoroId))).toEqual([])
})

test.each([
  { voice: 'streamlabs-brian', asked: ['Luna'], fallback: true },
  { voice: 'streamlabs-celine', asked: ['Siwis'], fallback: true },
  { voice: 'streamlabs-mia', asked: ['Dora', 'Luna'], fallback: true },
  { voice: 'Bella', asked: ['Bella', 'Luna'], fallback: true },
  { voice: 'FF_SIWIS', asked: ['Siwis'], fallback: false },
  { voice: 'nobody', asked: ['Luna'], fallback: false },
])('$voice is spoken by the last of $asked', async ({ voice, asked, fallback }) => {
  const router = createRouter('Luna', 'Siwis')
  expect(await router.synthesize('hello', voice)).toMatchObject({
    voice: asked.at(-1),
    engine: 'kokoro',
    mime: 'audio/wav',
    fallback,
  })
  expect(router.asked).toEqual(asked)
})

test.each([
  { why: 'no local voice knows the language', voice: 'google-de-male', cancelAfter: 9, asked: [] },
  { why: 'the default voice fails', voice: 'Luna', cancelAfter: 9, asked: ['Luna'] },
  { why: 'it is cancelled online', voice: 'google-male', cancelAfter: 0, asked: [] },
  { why: 'it is cancelled later', voice: 'Bella', cancelAfter: 1, asked: ['Bella'] },
])('a clip is given up when $why', async ({ voice, cancelAfter, asked }) => {
  const router = createRouter()
  expect(
    await router.synthesize('hello', voice, { isCancelled: () => router.asked.length >= cancelAfter }),
  ).toBeNull()
  expect(router.asked).toEqual(asked)
})
