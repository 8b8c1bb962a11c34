import { expect, test } from 'vitest'
import { plainOptions } from './rows.ts'

test('a value reads as words, and one that is words already stays as it is', () => {
  expect(plainOptions('rose', 'topLeft', 'Increase Goal')).toEqual({
    rose: 'Rose',
    topLeft: 'Top left',
    'Increase Goal': 'Increase Goal',
  })
})
