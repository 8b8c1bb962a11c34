import { expect, test } from 'vitest'
import { isolated } from './isolated.ts'

test.each([
  ['en', false],
  ['he', true],
  // Figures alone, with marks between them.
  ['ar-EG', true],
])('a date in "%s" is kept apart from the figure beside it: %s', (language, isApart) => {
  const date = new Date(0).toLocaleDateString(language, { dateStyle: 'medium' })
  expect(isolated(date)).toBe(isApart ? `\u2068${date}\u2069` : date)
})
