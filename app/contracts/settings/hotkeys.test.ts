import { expect, test } from 'vitest'
import { COUNTER_SHORTCUT_KEYS } from './counter-overlay.ts'
import { normalizeOverlayShortcutKeys } from './hotkeys.ts'

test.each([
  ['one spelling', { keyUp: 'alt+u', title: 'alt+u' }, { keyUp: 'Alt+U', title: 'alt+u' }],
  ['the first of two equal ones wins', { keyUp: 'alt+u', keyDown: 'Alt+U' }, { keyUp: 'Alt+U', keyDown: '' }],
  ['not allowed', { keyUp: 'Ctrl+C', keyDown: 'Shift+A' }, { keyUp: '', keyDown: '' }],
  ['taken away', { keyUp: null, keyDown: '' }, { keyUp: '', keyDown: '' }],
  ['not a section', 'alt+u', 'alt+u'],
])('hotkeys of a patch: %s', (_, patch, expected) => {
  expect(normalizeOverlayShortcutKeys(patch, COUNTER_SHORTCUT_KEYS)).toEqual(expected)
})
