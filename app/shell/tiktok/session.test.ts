import { statSync } from 'node:fs'
import { expect, test } from 'vitest'
import { settings } from '#core/settings/store.ts'
import { cleanTikTokOpenId, cleanTikTokUsername, safeTikTokHost } from './identity.ts'
import {
  clearTikTokIdentity,
  getTikTokTargetIdc,
  isSignedIn,
  persistTikTokSessionId,
  persistTikTokTargetIdc,
} from './session.ts'

test('what pages and cookies say is cleaned before it is kept', () => {
  const hosts = {
    'https://www.TikTok.com/login': 'www.tiktok.com',
    'https://tiktok.com': 'tiktok.com',
    'https://eviltiktok.com': null,
    'https://tiktok.com.attacker.example': null,
    'https://a_b.tiktok.com': null,
    'tiktok.com': null,
  }
  for (const [url, host] of Object.entries(hosts)) expect([url, safeTikTokHost(url)]).toEqual([url, host])

  const longest = 'a'.repeat(128)
  const ids = { ' MS4w_-1 ': 'MS4w_-1', 'a.b': '', [longest]: longest, [`${longest}a`]: '' }
  for (const [id, clean] of Object.entries(ids)) expect([id, cleanTikTokOpenId(id)]).toEqual([id, clean])

  const names = { ' @@the.real-one! ': 'the.real-one', '@': '', zoë: 'zo', [`${longest}a`]: longest }
  for (const [name, clean] of Object.entries(names)) {
    expect([name, cleanTikTokUsername(name)]).toEqual([name, clean])
  }
})

test('a captured sign-in is written once, survives an empty capture, and goes when the streamer signs out', () => {
  settings.updateSettings({ tiktokIdentity: { openId: 'id', username: 'anna', updatedAt: null } })
  expect(persistTikTokSessionId(' secret ')).toBe(true)
  expect(persistTikTokTargetIdc('useast5')).toBe(true)
  const written = statSync(settings.settingsPath).ino

  expect(persistTikTokSessionId('secret')).toBe(false)
  expect(persistTikTokSessionId(' ')).toBe(false)
  expect(statSync(settings.settingsPath).ino).toBe(written)
  expect(settings.getSettings()).toMatchObject({ tiktokSessionId: 'secret', tiktokTargetIdc: 'useast5' })

  clearTikTokIdentity()
  expect(settings.getSettings()).toMatchObject({
    tiktokSessionId: '',
    tiktokTargetIdc: '',
    tiktokIdentity: null,
  })
})

test('the data centre is the first cookie that names one', () => {
  const cookies = (...values: string[]) => values.map(value => ({ name: 'tt-target-idc', value }))
  expect(getTikTokTargetIdc([{ name: 'other', value: 'x' }, ...cookies('', ' useast5 ', 'later')])).toBe(
    'useast5',
  )
  expect(getTikTokTargetIdc([])).toBe('')
})

test.each([
  [{ name: 'sessionid', expirationDate: 1001 }, true],
  [{ name: 'sessionid', expirationDate: 1000 }, false],
  [{ name: 'sid_tt' }, true],
  [{ name: 'ttwid' }, false],
])('at second 1000 the cookie %o means signed in: %s', (cookie, expected) => {
  expect(isSignedIn([{ ...cookie, value: '' }], 1_000_900)).toBe(expected)
})
