import { expect, test } from 'vitest'
import { readLine, stripLeadIcon } from './lines.ts'

test.each([
  ['🏟️ Chat Battle starting in 45 seconds! Type !join to enter!', { is: 'opening', seconds: 45 }],
  ['🏟️ TEST BATTLE — 6 players. Format: 1v1', { is: 'lock', players: 6 }],
  ['🏟️ The Arena has seen a lot. Never that.', { is: 'play' }],
  ['🎲 UNLOCKED wins the kickoff!', { is: 'play' }],
  ['🏆 WINNER: C-Block/UNLOCKED — The duo reigns supreme!', { is: 'champion', name: 'C-Block/UNLOCKED' }],
  [
    '🏟️ Round 2 is about to start, a/UNLOCKED vs c/d at Neo Tokyo!',
    { is: 'match', match: { round: 'Round 2', left: 'a/UNLOCKED', right: 'c/d', stadium: 'Neo Tokyo' } },
  ],
])('reads "%s"', (line, meaning) => {
  expect(readLine(line)).toEqual(meaning)
})

test('a name in another script is not taken for the lead icon', () => {
  expect(stripLeadIcon('⏭️ محمد receives a bye')).toBe('محمد receives a bye')
})
