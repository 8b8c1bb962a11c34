import { compactText } from '../aliases.ts'
import { clampInteger, isRecord, isUnset, nullableString, recordOf } from '../readers.ts'
import { canonicalShortcut } from '../shortcut.ts'
import type { SoundUserOptions } from './sound-library.ts'
import { readOrDrop, refuse, validationError } from './validation-error.ts'

export const SOUNDBOARD_PAD_COUNT = 25
export const SOUNDBOARD_LABEL_MAX = 24
export const SOUNDBOARD_DEFAULT_VOLUME = 80

export interface SoundboardPad {
  soundId: string
  /** Empty: the board shows the sound's own name. */
  label: string
  shortcut: string | null
  volume: number
}

export interface SoundboardSettings {
  shortcutsEnabled: boolean
  /** A slot for each place on the board; null is an empty one. */
  pads: (SoundboardPad | null)[]
}

export const soundboardDefaults: SoundboardSettings = { shortcutsEnabled: true, pads: [] }

/** What people press all the time in other programs: a global shortcut would take it from them. */
export const SOUNDBOARD_RESERVED_SHORTCUTS: ReadonlySet<string> = new Set([
  'Ctrl+A',
  'Ctrl+C',
  'Ctrl+F',
  'Ctrl+N',
  'Ctrl+P',
  'Ctrl+Q',
  'Ctrl+R',
  'Ctrl+S',
  'Ctrl+T',
  'Ctrl+V',
  'Ctrl+W',
  'Ctrl+X',
  'Ctrl+Y',
  'Ctrl+Z',
  'Ctrl+F4',
  'Ctrl+Shift+N',
  'Ctrl+Shift+T',
  'Ctrl+Shift+Z',
  'Alt+F4',
])

const SHORTCUT_MAX_LENGTH = 40

/** A key alone, or with Shift, is what people type. Only F13 to F24 are not: most keyboards lack them. */
export function chosenShortcut(text: string): string | undefined {
  const shortcut = canonicalShortcut(text)
  return shortcut && /^(Ctrl|Alt)\+|^F(1[3-9]|2[0-4])$/.test(shortcut) ? shortcut : undefined
}

/** In its one spelling, such as `Ctrl+Alt+num5`. */
export function normalizeSoundboardShortcut(value: unknown, padIndex: number): string {
  const shortcut =
    typeof value === 'string' && value.length <= SHORTCUT_MAX_LENGTH ? chosenShortcut(value) : undefined
  if (!shortcut || SOUNDBOARD_RESERVED_SHORTCUTS.has(shortcut)) {
    throw validationError(`Soundboard pad ${padIndex + 1} has a shortcut that is not allowed.`)
  }
  return shortcut
}

export function normalizeSoundboard(
  value: unknown,
  { soundIds = null, onDropped }: SoundUserOptions = {},
): SoundboardSettings {
  if (!isRecord(value)) refuse('soundboard must be an object.', onDropped)
  const board = recordOf(value)
  const given = board.pads ?? []
  if (!Array.isArray(given)) refuse('soundboard.pads must be an array.', onDropped)
  const pads = Array.isArray(given) ? given : []
  if (pads.length > SOUNDBOARD_PAD_COUNT) refuse('soundboard.pads cannot hold more than 25 pads.', onDropped)

  /** Which pad has a shortcut. */
  const taken = new Map<string, number>()
  const takeShortcut = (text: unknown, index: number) => {
    const shortcut = normalizeSoundboardShortcut(text, index)
    const first = taken.get(shortcut)
    if (first !== undefined) {
      throw validationError(`Soundboard pads ${first + 1} and ${index + 1} share the shortcut ${shortcut}.`)
    }
    taken.set(shortcut, index)
    return shortcut
  }

  const readPad = (pad: unknown, index: number): SoundboardPad | null => {
    if (!isRecord(pad)) {
      if (pad !== null && pad !== undefined)
        refuse(`Soundboard pad ${index + 1} must be an object.`, onDropped)
      return null
    }
    const soundId = nullableString(pad.soundId, 120)
    if (!soundId || (soundIds && !soundIds.has(soundId))) return null
    return {
      soundId,
      label: compactText(pad.label).slice(0, SOUNDBOARD_LABEL_MAX),
      shortcut: isUnset(pad.shortcut)
        ? null
        : (readOrDrop(() => takeShortcut(pad.shortcut, index), onDropped) ?? null),
      volume: isUnset(pad.volume)
        ? SOUNDBOARD_DEFAULT_VOLUME
        : clampInteger(pad.volume, 0, 100, SOUNDBOARD_DEFAULT_VOLUME),
    }
  }

  return {
    shortcutsEnabled: board.shortcutsEnabled !== false,
    pads: Array.from({ length: SOUNDBOARD_PAD_COUNT }, (_, index) => readPad(pads[index], index)),
  }
}
