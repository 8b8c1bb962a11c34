import { expect, it } from 'vitest'
import type { JsonRecord } from '../readers.ts'
import { normalizeSettings } from './normalize.ts'

const sound = { id: 'a', name: 'A', source: 'upload', localPath: 'a.mp3', createdAt: '' }

const CASES: [JsonRecord, JsonRecord][] = [
  [{ eventApi: { enabled: 'true', port: 70000 } }, { eventApi: { enabled: false, port: 65535 } }],
  [{ eventApi: null }, { eventApi: { enabled: false, port: 21213 } }],
  [{ overlayHost: { enabled: true, port: 4000 } }, { overlayHost: { enabled: true } }],
  [{ analytics: { enabled: false, retentionDays: 10 } }, { analytics: { retentionDays: 30 } }],
  [{ outboundChat: { cooldownMs: -1, other: 1 } }, { outboundChat: { cooldownMs: 0, maxQueueLength: 20 } }],
  [{ controllerOverlay: 'x' }, { controllerOverlay: { size: 'small' } }],
  [
    { newerRelease: { a: [1] }, battle: null },
    { newerRelease: { a: [1] }, battle: null },
  ],
]
it.each(CASES)('reads %j as %j', (settings, expected) => {
  expect(normalizeSettings(settings)).toEqual(expected)
})

const CARDS: [JsonRecord, JsonRecord][] = [
  [{ theme: 'neon' }, { skinAccent: '#00ff88', skinBg: '#040e0a', skinBgOpacity: 90 }],
  [
    { theme: 'dark', skin: 'pro' },
    { skinAccent: '#ff6020', skinBg: '', skinBgOpacity: 90 },
  ],
  [
    { theme: 'dark', skinBg: '#ABCDEF' },
    { skinAccent: '', skinBg: '#abcdef' },
  ],
  [
    { theme: 'constructor', skinAccent: 'rank' },
    { skinAccent: 'rank', skinBg: '' },
  ],
  [
    { skinGlow: null, nameScale: 200, skin: 'x' },
    { skinGlow: 0, nameScale: 110, skin: 'classic' },
  ],
  [
    { skinGlow: 'abc', extra: 1 },
    { skinGlow: 60, extra: 1 },
  ],
]
it.each(CARDS)('reads the rank card %j with %j', (streamerCard, expected) => {
  const card = normalizeSettings({ streamerCard }).streamerCard
  expect(card).toMatchObject(expected)
  expect(card).not.toHaveProperty('theme')
})

it('keeps the pause between chat lines where older settings had it', () => {
  const cooldown = (settings: JsonRecord) =>
    (normalizeSettings(settings).outboundChat as JsonRecord | undefined)?.cooldownMs
  const battle = { chatRateLimitMs: 900_000 }
  expect(cooldown({ battle })).toBe(600_000)
  expect(cooldown({ battle, outboundChat: { cooldownMs: 5 } })).toBe(5)
  expect(cooldown({ battle: {} })).toBeUndefined()
})

it('takes a sound that left the library from the board, unless there is no library', () => {
  const soundboard = { pads: [{ soundId: 'a' }, { soundId: 'gone' }] }
  const sounds = (settings: JsonRecord) =>
    (normalizeSettings(settings).soundboard as { pads: ({ soundId: string } | null)[] }).pads
      .slice(0, 2)
      .map(pad => pad?.soundId)
  expect(sounds({ soundboard, soundLibrary: [sound] })).toEqual(['a', undefined])
  expect(sounds({ soundboard })).toEqual(['a', 'gone'])
})
