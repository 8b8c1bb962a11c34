import { expect, test } from 'vitest'
import { normalizeSpecialUsers, normalizeTtsSettings, ttsDefaults } from './tts.ts'

const voices = {
  isKnownVoice: (id: string) => ['Luna', 'Bella'].includes(id),
  normalizeLanguageCode: (code: string) => (code.trim().toLowerCase() === 'fr' ? 'fr' : ''),
}

test('a form that says nothing gives the defaults and leaves the special users alone', () => {
  const { specialUsers: _, ...defaults } = ttsDefaults
  expect(normalizeTtsSettings('broken', voices)).toEqual(defaults)
  expect(normalizeTtsSettings({ spam: 5, permissions: [] }, voices)).toEqual(defaults)
})

test('values are kept within their limits', () => {
  const saved = normalizeTtsSettings(
    {
      enabled: 'true',
      language: ' FR ',
      voice: 'Bella',
      volume: 'loud',
      commentFilter: 'all',
      permissions: { allUsers: true, subscribers: false, teamMemberMinLevel: 2.5, topGifterCount: 2.5 },
      spam: { userCooldown: 0, maxQueueLength: 99, filterLetterSpam: false },
      specialUsers: null,
    },
    voices,
  )
  expect(saved).toMatchObject({
    enabled: false,
    language: 'fr',
    voice: 'Bella',
    volume: 80,
    commentFilter: 'all',
    permissions: { allUsers: true, subscribers: false, teamMemberMinLevel: 3, topGifterCount: 2.5 },
    spam: { userCooldown: 0, maxQueueLength: 50, filterLetterSpam: false },
    specialUsers: [],
  })
})

test('special users are known by their handle, each once and up to a hundred', () => {
  const users = normalizeSpecialUsers(
    [
      { username: '@Name', allowed: true, voice: 'Bella' },
      { username: 'name', allowed: false },
      { username: 'no!' },
      { username: 'x'.repeat(25) },
      'broken',
      { username: 'quiet', voice: 'unknown' },
      ...Array.from({ length: 200 }, (_, index) => ({ username: `viewer${index}` })),
    ],
    voices,
  )
  expect(users).toHaveLength(100)
  expect(users.slice(0, 2)).toEqual([
    { username: 'name', allowed: true, voice: 'Bella' },
    { username: 'quiet', allowed: false, voice: 'default' },
  ])
})
