import { SOUNDBOARD_RESERVED_SHORTCUTS } from '#contracts/settings/soundboard.ts'
import { type KeyPress, spellShortcut } from '../../../shared/controls/shortcut-keys.ts'
import type { Reading } from '../../../shared/controls/use-draft.ts'

export type PadKeyPress = KeyPress & Pick<KeyboardEvent, 'keyCode' | 'metaKey' | 'getModifierState'>

const MODIFIER_KEYS = new Set(['Control', 'Alt', 'Shift', 'AltGraph'])

export const shortcutParts = (shortcut: string): string[] =>
  shortcut.split('+').map(part => part.replace(/^num(?=\d$)/, 'Num '))

export const shortcutText = (shortcut: string): string => shortcutParts(shortcut).join(' + ')

/** By the key code first, which is what the system registers: with Shift held, `key` would call a 1 "!". */
function keyFromEvent({ keyCode, code }: PadKeyPress): string | undefined {
  const isIn = (first: number, last: number) => keyCode >= first && keyCode <= last
  if (isIn(65, 90) || isIn(48, 57)) return String.fromCharCode(keyCode)
  if (isIn(96, 105)) return `num${keyCode - 96}`
  if (isIn(112, 135)) return `F${keyCode - 111}`
  return /^(?:Key|Digit)?([A-Z\d]|F(?:[1-9]|1\d|2[0-4]))$/.exec(code)?.[1]
}

/** Says nothing while only modifiers are down. */
export function shortcutFromEvent(press: PadKeyPress): Reading<string> | undefined {
  if (MODIFIER_KEYS.has(press.key)) return undefined
  if (press.metaKey || press.key === 'Meta' || press.key === 'OS') {
    return { problem: 'Windows key shortcuts belong to Windows. Pick another.' }
  }
  if (press.getModifierState('AltGraph')) {
    return { problem: 'AltGr combos type symbols on your keyboard. Pick another.' }
  }
  const key = keyFromEvent(press)
  if (/^Numpad\d$/.test(press.code) && !key?.startsWith('num')) {
    return { problem: 'Num Lock is off. Turn it on to use numpad keys.' }
  }
  if (!key) return { problem: 'Use a letter from A to Z, a number, numpad number or F-key.' }
  const shortcut = spellShortcut(press, key)
  if (!shortcut) return { problem: 'Hold Ctrl or Alt with it, or use a spare F13–F24 key.' }
  if (SOUNDBOARD_RESERVED_SHORTCUTS.has(shortcut)) {
    return { problem: 'That shortcut is used for copy, paste, closing windows and similar. Pick another.' }
  }
  return { value: shortcut }
}
