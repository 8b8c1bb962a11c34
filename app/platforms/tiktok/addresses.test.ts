import { expect, test, vi } from 'vitest'
import { setPackagedBuild } from '#core/backend-fetch.ts'
import { liveAddresses } from './addresses.ts'

test.each([
  ['a run from source', 'http://127.0.0.1:9', false, 'http://127.0.0.1:9'],
  ['a run from source', 'https://elsewhere.example', false, 'https://www.tiktok.com'],
  ['an installed build', 'http://127.0.0.1:9', true, 'https://www.tiktok.com'],
])('%s that is pointed at %s', (_name, address, isPackaged, site) => {
  vi.stubEnv('ZINTRA_TIKTOK_URL', address)
  setPackagedBuild(isPackaged)
  expect(liveAddresses().site).toBe(site)
})
