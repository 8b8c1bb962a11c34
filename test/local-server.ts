import { once } from 'node:events'
import type { BrowserContextOptions, Page } from 'playwright-core'
import { afterAll, onTestFinished } from 'vitest'
import { settings } from '../app/core/settings/store.ts'
import { createEngines, type World } from '../app/server/engines.ts'
import { createLocalServer } from '../app/server/local-server.ts'
import { openPage } from './browser.ts'
import { call } from './http-call.ts'

/** The real server with its pages, in the test's own process, so that a test can play the live room. */
export async function startLocalServer(world: Partial<World> = {}) {
  const engines = createEngines({
    settings,
    broadcast: (...message) => server.broadcast(...message),
    databasePath: ':memory:',
    fetch: () => Promise.reject(new Error('No test asks the real site.')),
    fetchAvailableGifts: async () => [],
    ...world,
  })
  const server = createLocalServer(engines)
  const port = await server.listen(0)
  afterAll(async () => {
    await server.close()
    engines.close()
  })

  return {
    ...engines,
    io: server.io,
    port,

    /** An overlay that hears everything from now on, until the end of the test. */
    async openOverlay(
      path: string,
      options?: BrowserContextOptions,
      prepare?: (page: Page) => Promise<unknown>,
    ): Promise<Page> {
      const page = await openPage('about:blank', options)
      onTestFinished(() => page.context().close())
      await prepare?.(page)
      const connected = once(server.io, 'connection')
      await page.goto(`http://127.0.0.1:${port}${path}`)
      await connected
      return page
    },

    saveSettings: (patch: object, headers = {}) => call(port, '/settings', { body: patch, headers }),

    /** Cuts all pages off, until the answer is called. */
    cutConnections(): () => void {
      const { opts } = server.io.engine as unknown as { opts: { allowRequest?: unknown } }
      opts.allowRequest = (_request: unknown, answer: (reason: string, isAllowed: boolean) => void) =>
        answer('away', false)
      server.io.disconnectSockets(true)
      return () => {
        delete opts.allowRequest
      }
    },
  }
}
