import { expect, test } from 'vitest'
import type { PublicViewer } from '#contracts/engagement.ts'
import { feedDefaults } from '#contracts/settings/feed.ts'
import { nameColor, textColor } from './viewer-colors.ts'

const roles = {
  normal: { usernameColor: '#000001', textColor: '#000002' },
  moderator: { usernameColor: '#000003', textColor: '#000004' },
  superFan: { usernameColor: '#000005', textColor: '#000006' },
}
const custom = { mode: 'custom', custom: '#00000c' } as const

test.each<[string, Partial<PublicViewer>, string, string, string]>([
  ['a viewer', { username: 'abc' }, 'hsl(234, 72%, 66%)', '#00000c', '#000002'],
  ['another', { username: 'streamfan' }, 'hsl(323, 72%, 66%)', '#00000c', '#000002'],
  ['a moderator', { isModerator: true, isSubscriber: true }, '#000003', '#000003', '#000004'],
  ['a subscriber', { isSubscriber: true }, '#000005', '#000005', '#000006'],
  ['a team member', { isTeamMember: true }, '#000005', '#000005', '#000006'],
])('%s has a colour', (_, viewer, ownName, customName, text) => {
  const settings = { ...feedDefaults, roles }
  const user = { username: '', ...viewer } as PublicViewer
  expect(nameColor(user, settings)).toBe(ownName)
  expect(nameColor(user, { ...settings, usernameColor: custom })).toBe(customName)
  expect(textColor(user, settings)).toBe(text)
})
