import { expect, test } from 'vitest'
import { shortcutFromEvent } from './pad-keys.ts'

const refused = (words: string) => ({ problem: expect.stringContaining(words) })

test.each([
  ['ctrl', 'Control', 'ControlLeft', 17, undefined],
  ['ctrl shift', '!', 'Digit1', 49, { value: 'Ctrl+Shift+1' }],
  ['alt', 'z', 'KeyY', 90, { value: 'Alt+Z' }],
  ['alt', 'л', 'KeyK', 0, { value: 'Alt+K' }],
  ['ctrl', '5', 'Numpad5', 101, { value: 'Ctrl+num5' }],
  ['', 'F13', 'F13', 124, { value: 'F13' }],
  ['shift', 'F13', 'F13', 124, refused('Hold Ctrl or Alt')],
  ['', 'k', 'KeyK', 75, refused('Hold Ctrl or Alt')],
  ['ctrl', 's', 'KeyS', 83, refused('copy, paste')],
  ['ctrl meta', 'k', 'KeyK', 75, refused('Windows key')],
  ['ctrl alt AltGraph', '@', 'KeyQ', 81, refused('AltGr')],
  ['ctrl', 'Clear', 'Numpad5', 12, refused('Num Lock')],
  ['ctrl', 'ş', 'Semicolon', 186, refused('from A to Z')],
])('[%s] with %s', (held, key, code, keyCode, reading) => {
  const isHeld = (modifier: string) => held.split(' ').includes(modifier)
  const modifiers = {
    ctrlKey: isHeld('ctrl'),
    altKey: isHeld('alt'),
    shiftKey: isHeld('shift'),
    metaKey: isHeld('meta'),
  }
  expect(shortcutFromEvent({ key, code, keyCode, ...modifiers, getModifierState: isHeld })).toEqual(reading)
})
