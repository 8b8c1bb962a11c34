import { EventEmitter } from 'node:events'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { reloadAfterCrash } from './crash-reload.ts'

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'error').mockReturnValue()
})
afterEach(() => void vi.useRealTimers())

test('a page that dies is reloaded three times a minute at most', async () => {
  const webContents = Object.assign(new EventEmitter(), { reload: vi.fn() })
  reloadAfterCrash({ webContents, isDestroyed: () => false } as never)

  /** How many reloads it takes, and how many in all after half a second each. */
  async function crash(times: number, reason = 'crashed'): Promise<number> {
    for (let count = 0; count < times; count++) {
      webContents.emit('render-process-gone', {}, { reason })
      await vi.advanceTimersByTimeAsync(500)
    }
    return webContents.reload.mock.calls.length
  }

  expect(await crash(2, 'clean-exit')).toBe(0)
  expect(await crash(4)).toBe(3)
  await vi.advanceTimersByTimeAsync(57_500)
  expect(await crash(2)).toBe(4)
})
