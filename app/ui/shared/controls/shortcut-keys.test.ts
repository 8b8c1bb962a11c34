import { expect, test } from 'vitest'
import { shortcutFromEvent } from './shortcut-keys.ts'

const NEEDS_MODIFIER = { problem: 'Hold Ctrl or Alt with that key, or use F13 to F24.' }
const OTHER_KEY = { problem: 'Use a letter from A to Z, a number or an F-key.' }

const holding = (keys: string) => ({
  ctrlKey: keys.includes('ctrl'),
  altKey: keys.includes('alt'),
  shiftKey: keys.includes('shift'),
})

test.each([
  ['', 'F13', 'F13', { value: 'F13' }],
  ['', 'F5', 'F5', NEEDS_MODIFIER],
  ['shift', 'F13', 'F13', NEEDS_MODIFIER],
  ['ctrl shift', 'F13', 'F13', { value: 'Ctrl+Shift+F13' }],
  ['shift ctrl', 'a', 'KeyA', { value: 'Ctrl+Shift+A' }],
  ['ctrl', '5', 'Digit5', { value: 'Ctrl+5' }],
  ['ctrl', '5', 'Numpad5', { value: 'Ctrl+num5' }],
  ['ctrl', 'Clear', 'Numpad5', { value: 'Ctrl+num5' }],
  ['ctrl shift', '%', 'Digit5', OTHER_KEY],
  ['ctrl', '+', 'NumpadAdd', OTHER_KEY],
  ['ctrl', 'ü', 'BracketLeft', OTHER_KEY],
  ['ctrl', 's', 'KeyS', { problem: 'Windows and other apps use this key. Pick another.' }],
  ['ctrl alt', 's', 'KeyS', { value: 'Ctrl+Alt+S' }],
  ['ctrl', 'Control', 'ControlLeft', undefined],
])('"%s" held with "%s" (%s)', (held, key, code, reading) => {
  expect(shortcutFromEvent({ key, code, ...holding(held) })).toEqual(reading)
})

test.each([
  ['ctrl alt', 'ф', 65, 'Ctrl+Alt+A'],
  ['ctrl shift', '!', 49, 'Ctrl+Shift+1'],
])(
  '"%s" held with "%s", where the key types neither a Latin letter nor a digit',
  (held, key, keyCode, value) => {
    expect(shortcutFromEvent({ key, code: '', keyCode, ...holding(held) })).toEqual({ value })
  },
)
