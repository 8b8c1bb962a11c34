import { expect, test } from 'vitest'
import { withoutOklch } from './oklch.ts'

test.each([
  ['oklch(0.628 0.2577 29.23)', 'rgb(255, 0, 0)'],
  ['oklch(0.5198 0.1769 142.5)', 'rgb(0, 128, 0)'],
  ['oklch(0.4403 0.1603 303.37)', 'rgb(102, 51, 153)'],
  [
    'radial-gradient(oklch(1 0 0), oklch(0 0 0) 70%)',
    'radial-gradient(rgb(255, 255, 255), rgb(0, 0, 0) 70%)',
  ],
  ['#ff8db3', '#ff8db3'],
])('%s is drawn as %s', (stored, drawn) => {
  expect(withoutOklch(stored)).toBe(drawn)
})
