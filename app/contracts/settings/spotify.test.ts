import { expect, test } from 'vitest'
import { normalizeSpotifySettings } from './spotify.ts'

test('a patch changes only what it names', () => {
  expect(normalizeSpotifySettings({ clientId: ` ${'a'.repeat(200)}` })).toEqual({ clientId: 'a'.repeat(140) })
  expect(
    normalizeSpotifySettings({ songRequests: { skipEnabled: 'yes', maxQueueLength: 50, other: 1 } }),
  ).toEqual({ songRequests: { skipEnabled: false, maxQueueLength: 10 } })
})

test('both forms of the audience are stored, whichever was given', () => {
  const audienceOf = (songRequests: object) => normalizeSpotifySettings({ songRequests }).songRequests
  expect(audienceOf({ allowedRoles: { moderators: true, followers: false } })).toMatchObject({
    permissions: { moderators: true, subscribers: false, followers: false, topGifters: false },
    allowedRoles: { mods: true, subscribers: false, followers: false },
  })
  expect(
    audienceOf({ permissions: { allUsers: true, moderators: false }, allowedRoles: { mods: true } }),
  ).toMatchObject({ permissions: { allUsers: true }, allowedRoles: { all_users: true, mods: false } })
})

test.each([
  ['Invalid Spotify songRequests', null],
  ['Invalid Spotify songRequests', { songRequests: [] }],
  ['Invalid Spotify permissions', { songRequests: { permissions: 'everyone' } }],
  ['Invalid Spotify allowedRoles', { songRequests: { allowedRoles: ['mods'] } }],
])('refused with "%s"', (message, section) => {
  expect(() => normalizeSpotifySettings(section)).toThrow(message)
})
