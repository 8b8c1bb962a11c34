import { expect, test, vi } from 'vitest'
import { readPort } from './port.ts'

test('a port that cannot be served falls back to the usual one, and says so', () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  expect([8080, '8080'].map(readPort)).toEqual([8080, 8080])
  expect(warn).not.toHaveBeenCalled()
  const wrong = ['http', 0, 65_536, 80.5, null, {}]
  expect(wrong.map(readPort)).toEqual(wrong.map(() => 3000))
  expect(warn).toHaveBeenCalledTimes(wrong.length)
  warn.mockRestore()
})
