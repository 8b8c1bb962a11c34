import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { TtsAudioPayload } from '#contracts/features/tts.ts'
import { defaultSettings } from '#contracts/settings/default-settings.ts'
import type { Settings } from '#contracts/settings/settings.ts'
import { ttsDefaults } from '#contracts/settings/tts.ts'
import { createTtsEvents } from '../../diagnostics/tts-events.ts'
import type { EngagementOptions } from '../../engagement/context.ts'
import { createViewers, type ViewerRecord } from '../../engagement/viewers.ts'
import type { SynthesisResult } from '../voices/router.ts'
import { createVoices } from '../voices/voices.ts'
import { createSpeech } from './speech.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const ANNA = createViewers().userFrom({ uniqueId: 'anna', userId: '1' }, 'tiktok')!
const CLIP: SynthesisResult = {
  buffer: Buffer.from('wave'),
  mime: 'audio/wav',
  voice: 'Luna',
  engine: 'kokoro',
  fallback: false,
}
const OPEN = { ...ttsDefaults, enabled: true, permissions: { allUsers: true }, spam: { userCooldown: 0 } }

interface Job {
  text: string
  isCancelled?(): boolean
  resolve(result: SynthesisResult | null): void
  reject(error: Error): void
}

/** The real voice lists, over a synthesis that ends when the test says so. */
function setUp(tts: object | null = {}, others: object = {}) {
  let settings: Settings
  const configure = (change: object | null) => {
    settings = {
      ...defaultSettings,
      tiktokUsername: ' Streamer ',
      tts: change && { ...OPEN, ...change },
      ...others,
    } as Settings
  }
  configure(tts)
  const readSettings = () => settings
  const events = createTtsEvents()
  const jobs: Job[] = []
  const clips: TtsAudioPayload[] = []
  const unheard: unknown[] = []
  const voices = {
    ...createVoices({ readSettings, fetch, events, modelDir: 'no-model' }),
    isReady: vi.fn(() => true),
    resetModel: vi.fn(),
    synthesize: (text: string, _voice: string, options = {}) =>
      new Promise<SynthesisResult | null>((resolve, reject) =>
        jobs.push({ text, ...options, resolve, reject }),
      ),
  }
  const speech = createSpeech({
    readSettings,
    voices,
    events,
    nextId: prefix => prefix,
    broadcast(event, ...payload) {
      if (event === 'tts-audio') clips.push(payload[0] as TtsAudioPayload)
      if (event === 'tts-unheard') unheard.push(payload[0])
    },
  })

  function say(line: string, viewer: Partial<ViewerRecord> = {}, options: EngagementOptions = {}) {
    let reason: string | undefined
    const onTtsDecision = (decision: { reason: string }) => (reason = decision.reason)
    speech.handleChat(line, { ...ANNA, ...viewer }, { ...options, onTtsDecision })
    return reason
  }
  async function finish(result: SynthesisResult | null = CLIP, job = jobs.at(-1)!) {
    job.resolve(result)
    await vi.advanceTimersByTimeAsync(0)
  }
  const log = () => events.snapshot().records.map(({ event, reason }) => `${event} ${reason}`)
  return { speech, voices, jobs, clips, unheard, say, finish, configure, log }
}

const NOBODY = { permissions: {} }
const TEAM = { permissions: { teamMembers: true, teamMemberMinLevel: 5 } }
const NO_COMMANDS = { spam: { filterCommands: true } }
const special = (allowed: boolean, voice = 'default') => ({
  specialUsers: [{ username: '@Anna', allowed, voice }],
})

test.each<[string | undefined, string, object, Partial<ViewerRecord>?, EngagementOptions?]>([
  ['accepted', '.hello', {}],
  [undefined, 'hello', {}],
  [undefined, '.hello', { enabled: false }],
  [undefined, '.hello', { commentFilter: 'command' }],
  [undefined, '.hello', {}, {}, { suppressTts: true }],
  ['empty-trigger', '.', {}],
  ['accepted', 'hello', { commentFilter: 'all' }],
  [undefined, '!song', NO_COMMANDS],
  ['command-filtered', '!song', { ...NO_COMMANDS, commentFilter: 'all' }],
  ['not-allowed', '.hello', NOBODY, { isModerator: true }],
  ['accepted', '.hello', { permissions: null }],
  ['accepted', '.hello', NOBODY, {}, { bypassTtsPermissions: true }],
  ['accepted', '.hello', NOBODY, { canonicalUsername: 'STREAMER' }],
  ['not-allowed', '.hello', NOBODY, { username: 'streamer', displayName: 'streamer' }],
  ['blocked', '.hello', special(false)],
  ['accepted', '.hello', { ...NOBODY, ...special(true) }],
  ['not-allowed', '.hello', { ...NOBODY, ...special(true) }, { platform: 'twitch' }],
  ['team-level-unknown', '.hello', TEAM, { isTeamMember: true }],
  ['team-level-low', '.hello', TEAM, { isTeamMember: true, teamMemberLevel: 3 }],
  ['accepted', '.hello', TEAM, { isTeamMember: true, teamMemberLevel: 5 }],
])('%s: %s under %j from %j', (...[reason, line, tts, viewer, options]) => {
  expect(setUp(tts).say(line, viewer, options)).toBe(reason)
})

test('a refused line does not restart the cooldown, and a new session forgets it', () => {
  const { say, speech } = setUp({ spam: { userCooldown: 5 } })
  say('.first')
  vi.advanceTimersByTime(4000)
  expect([say('.second'), say('.aaaaa'), say('.other', { id: '2' })]).toEqual([
    'cooldown',
    'spam',
    'accepted',
  ])
  vi.advanceTimersByTime(1000)
  expect([say('.third'), say('.fourth')]).toEqual(['accepted', 'cooldown'])
  speech.resetSession()
  say('.fifth')
  expect(speech.getTtsQueue().map(({ text }) => text)).toEqual(['fifth'])
})

test("without a section of its own, speech follows the overlay's", () => {
  const { say } = setUp(null, { ttsOverlay: { cooldownSeconds: 20, queueLimit: 1 } })
  say('.one')
  vi.advanceTimersByTime(19_000)
  expect([say('.two'), say('.two', { id: '2' }), say('.three', { id: '3' })]).toEqual([
    'cooldown',
    'accepted',
    'queue-full',
  ])
})

test('a special user keeps their voice while the others draw from the language', () => {
  const { say, speech, voices } = setUp({
    ...special(true, 'Bella'),
    language: 'fr',
    randomVoice: true,
    spam: { userCooldown: 0, maxQueueLength: 50 },
  })
  say('.salut')
  for (let line = 0; line < 40; line++) say('.salut', { canonicalUsername: 'ben' })
  const [own, ...drawn] = speech.getTtsQueue().map(({ voice }) => voice)
  expect(own).toBe('Bella')
  expect(new Set(drawn).size).toBeGreaterThan(1)
  expect(voices.getVoices('fr').map(({ id }) => id)).toEqual(expect.arrayContaining(drawn))
})

test("a special user's voice leaves the lines that it can't read to the others' voice", () => {
  const { say, speech } = setUp({ ...special(true, 'Bella'), language: 'hi', voice: 'Asha' })
  say('.नमस्ते दोस्तों')
  say('.hello')
  expect(speech.getTtsQueue().map(({ voice }) => voice)).toEqual(['Asha', 'Bella'])
})

test('a full queue drops new lines, with one record, and goes on whatever becomes of a clip', async () => {
  const { say, finish, jobs, clips, unheard, speech, log } = setUp({
    spam: { userCooldown: 0, maxQueueLength: 2 },
  })
  for (const line of ['.one', '.two', '.three']) say(line)
  for (let line = 0; line < 20; line++) expect(say('.more')).toBe('queue-full')
  expect(speech.getTtsQueue().map(({ text }) => text)).toEqual(['two', 'three'])
  expect(jobs).toHaveLength(1)

  jobs[0]!.reject(new Error('broken'))
  await vi.advanceTimersByTimeAsync(0)
  await finish(null)
  await finish({ ...CLIP, voice: 'Siwis', fallback: true })
  expect(clips).toMatchObject([{ text: 'three', voice: 'Siwis', format: 'wav', audio: btoa('wave') }])
  const problem = expect.stringContaining('downloaded')
  expect(unheard).toEqual([
    { user: expect.objectContaining({ username: 'anna' }), problem },
    { user: expect.objectContaining({ username: 'anna' }), problem },
  ])
  expect(log()).toEqual([
    'synth_fail queue-full',
    'synth_fail error',
    'synth_fail unavailable',
    'synth_ok fallback',
  ])
})

test('a clip that takes too long is ended before the next line begins, and a slow load at the third', async () => {
  const { say, finish, configure, voices, jobs, clips } = setUp()
  async function timeOut(times: number, limit: number) {
    for (let line = 0; line < times; line++) say('.slow')
    await vi.advanceTimersByTimeAsync(times * limit)
  }
  await timeOut(1, 30_000)
  expect(voices.resetModel.mock.calls).toEqual([[{ force: true }]])
  expect(jobs.map(job => job.isCancelled?.())).toEqual([true])
  await finish()
  expect(clips).toEqual([])

  voices.isReady.mockReturnValue(false)
  await timeOut(2, 90_000)
  configure({ voice: 'google-male' })
  await timeOut(3, 90_000)
  expect(voices.resetModel).toHaveBeenCalledOnce()
  configure({})
  await timeOut(1, 90_000)
  expect(voices.resetModel).toHaveBeenCalledTimes(2)

  await timeOut(2, 90_000)
  say('.cold start')
  voices.isReady.mockReturnValue(true)
  await finish()
  voices.isReady.mockReturnValue(false)
  await timeOut(2, 90_000)
  expect(voices.resetModel).toHaveBeenCalledTimes(2)
})

test('what was under way when speech went off is never heard, and holds up nothing', async () => {
  const { say, finish, speech, jobs, clips, configure, log } = setUp()
  say('.running')
  say('.waiting')
  speech.clearPendingTts()
  for (const line of ['.new', '.late', '.never']) say(line)
  await finish(CLIP, jobs[0])
  expect(jobs.map(({ text }) => text)).toEqual(['running', 'new'])
  await finish()
  configure({ enabled: false })
  await finish()
  expect(jobs).toHaveLength(3)
  expect(clips.map(({ text }) => text)).toEqual(['new'])
  expect(log()).toEqual(['queue_reset disabled', 'synth_ok null', 'synth_fail unavailable'])
})
