import { afterEach, expect, test, vi } from 'vitest'
import { liveAddresses, mayReceiveCookies } from './addresses.ts'

afterEach(() => vi.unstubAllEnvs())

test.each([
  ['https://www.tiktok.com/@anna/live', true],
  ['wss://webcast-ws.eu.tiktok.com/push', true],
  ['http://www.tiktok.com/', false],
  ['ws://webcast-ws.tiktok.com/push', false],
  ['wss://eviltiktok.com/', false],
  ['https://tiktok.com.example/', false],
  ['https://www.tiktok.com@elsewhere.example/', false],
  ['wss://ws.eulerstream.com/', false],
  ['no address', false],
])('cookies to %s: %s', (address, allowed) => {
  expect(mayReceiveCookies(address)).toBe(allowed)
})

test('no other machine can stand in for the platform, and everything is encrypted', () => {
  vi.stubEnv('ZINTRA_TIKTOK_URL', 'http://elsewhere.example')
  vi.stubEnv('ZINTRA_SIGNING_URL', 'http://127.0.0.1.elsewhere.example')
  for (const address of Object.values(liveAddresses())) {
    expect(address).toMatch(/^(https|wss):\/\/\w+\.(tiktok|eulerstream)\.com$/)
  }
})
