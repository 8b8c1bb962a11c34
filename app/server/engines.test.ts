import { expect, test, vi } from 'vitest'
import { settings } from '#core/settings/store.ts'
import { createEngines, type Engines } from './engines.ts'

function createAll(): Engines {
  return createEngines({
    settings,
    broadcast: () => {},
    databasePath: ':memory:',
    fetch: () => Promise.reject(new Error('Nobody is asked.')),
    fetchAvailableGifts: async () => [],
  })
}

/** `engines.ts` has a line for each by hand, and an engine without its line fails nothing. */
function forgotten(engines: Engines, method: string, act: () => void): string[] {
  const spies = Object.entries(engines as unknown as Record<string, Record<string, () => void>>)
    .filter(([, engine]) => typeof engine[method] === 'function')
    .map(([name, engine]) => ({ name, spy: vi.spyOn(engine, method) }))
  expect(spies.length).toBeGreaterThan(1)
  act()
  return spies.filter(({ spy }) => spy.mock.calls.length === 0).map(({ name }) => name)
}

test('every engine that handles live events hears them, and every one that can be closed is', () => {
  const engines = createAll()
  const follow = () => void engines.engagement.handle('follow', { uniqueId: 'anna' })
  expect(forgotten(engines, 'handleEngagementEvent', follow)).toEqual([])
  expect(forgotten(engines, 'close', engines.close)).toEqual([])
})
