import { expect, test, vi } from 'vitest'
import { BACKEND_URL } from '#contracts/maker-addresses.ts'
import { backendFetch, resolveBackendBase, setBackendFetchImpl, setPackagedBuild } from './backend-fetch.ts'
import { settings } from './settings/store.ts'

const OWN = 'http://localhost:8080/api'

test.each([
  ['https://Staging.example//', OWN, 'https://staging.example'],
  ['', OWN, OWN],
  ['', 'file:///etc', BACKEND_URL],
  // What the settings say counts, also when it is of no use.
  ['not an address', OWN, BACKEND_URL],
  ['  ', OWN, BACKEND_URL],
])('with "%s" in the settings and "%s" in the environment the backend is %s', (saved, environment, base) => {
  settings.updateSettings({ backendBaseUrl: saved })
  vi.stubEnv('ZINTRA_BACKEND_URL', environment)
  expect(resolveBackendBase()).toBe(base)
  setPackagedBuild(true)
  expect(resolveBackendBase()).toBe(BACKEND_URL)
  setPackagedBuild(false)
  vi.unstubAllEnvs()
})

test('requests take the way that the shell has laid, until it is taken away', async () => {
  const viaShell = vi.fn(async () => new Response('by the shell'))
  setBackendFetchImpl(viaShell)
  const options = { method: 'POST' }
  expect(await (await backendFetch(BACKEND_URL, options)).text()).toBe('by the shell')
  expect(viaShell).toHaveBeenCalledWith(BACKEND_URL, options)

  setBackendFetchImpl(null)
  expect(await (await backendFetch('data:,by the runtime')).text()).toBe('by the runtime')
})
