import { expect, test } from 'vitest'
import { normalizeWinLossLook } from './win-loss-overlay.ts'

test('the title may be empty, a label may not', () => {
  const look = { title: '', winLabel: '', lossLabel: 'x'.repeat(30), winColor: 'red' }
  expect(normalizeWinLossLook(look)).toMatchObject({
    title: '',
    winLabel: 'Wins',
    lossLabel: 'x'.repeat(24),
    winColor: '#5ee6a8',
  })
})
