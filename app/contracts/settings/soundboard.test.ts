import { describe, expect, test } from 'vitest'
import { normalizeSoundboard, normalizeSoundboardShortcut } from './soundboard.ts'

const pad = { soundId: 'horn', label: '', shortcut: null, volume: 80 }

describe('global shortcuts', () => {
  test.each([
    ['ctrl+shift+a', 'Ctrl+Shift+A'],
    ['Shift + Control + A', 'Ctrl+Shift+A'],
    ['control+alt+num7', 'Ctrl+Alt+num7'],
    ['f13', 'F13'],
    ['Alt+F24', 'Alt+F24'],
  ])('%s is stored as %s', (typed, stored) => {
    expect(normalizeSoundboardShortcut(typed, 0)).toBe(stored)
  })

  test.each([
    'F12',
    'Shift+F13',
    'Shift+A',
    'A',
    'Ctrl',
    'Ctrl+F25',
    'Ctrl+F01',
    'ctrl+c',
    'Alt+F4',
    'Ctrl+Control+1',
    'Ctrl+1+2',
    'Ctrl+1++',
    `Ctrl+1${' '.repeat(40)}`,
    'Ctrl+constructor',
    7,
  ])('%s is refused', typed => {
    expect(() => normalizeSoundboardShortcut(typed, 4)).toThrow(
      'Soundboard pad 5 has a shortcut that is not allowed.',
    )
  })
})

test.each([
  ['soundboard must be an object.', []],
  ['soundboard.pads must be an array.', { pads: {} }],
  ['soundboard.pads cannot hold more than 25 pads.', { pads: Array(26).fill(null) }],
  ['Soundboard pad 2 must be an object.', { pads: [null, 'horn'] }],
  ['Soundboard pad 1 has a shortcut that is not allowed.', { pads: [{ ...pad, shortcut: 'A' }] }],
  [
    'Soundboard pads 1 and 3 share the shortcut Ctrl+1.',
    { pads: [{ ...pad, shortcut: 'Ctrl+1' }, null, { ...pad, shortcut: 'control+1' }] },
  ],
])('a save is refused with "%s"', (message, board) => {
  expect(() => normalizeSoundboard(board)).toThrow(message)
})

test('a stored board always reads as 25 slots without what does not fit', () => {
  const soundIds = new Set(['horn'])
  const stored = [
    { ...pad, shortcut: 'Ctrl+1', volume: 0 },
    { ...pad, soundId: 'deleted', shortcut: 'Ctrl+2' },
    { ...pad, shortcut: 'Ctrl+1', volume: 55.5 },
    { ...pad, shortcut: 'Ctrl+2', volume: null },
    { ...pad, label: `  a  very ${'long '.repeat(9)}`, volume: 150 },
    'broken',
  ]
  const { shortcutsEnabled, pads } = normalizeSoundboard(
    { pads: [...stored, ...Array(20).fill(pad)] },
    { soundIds, onDropped: () => {} },
  )
  expect(shortcutsEnabled).toBe(true)
  expect(pads).toHaveLength(25)
  expect(pads.slice(0, 6)).toEqual([
    { ...pad, shortcut: 'Ctrl+1', volume: 0 },
    null,
    { ...pad, volume: 56 },
    { ...pad, shortcut: 'Ctrl+2' },
    { ...pad, label: 'a very long long long lo', volume: 100 },
    null,
  ])
  expect(normalizeSoundboard('broken', { onDropped: () => {} }).pads).toEqual(Array(25).fill(null))
})
