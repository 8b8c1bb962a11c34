import { isRecord, type JsonRecord } from '../readers.ts'
import { normalizeSoundboardShortcut } from './soundboard.ts'

function acceptedHotkey(value: unknown): string {
  if (!value) return ''
  try {
    return normalizeSoundboardShortcut(value, 0)
  } catch {
    return ''
  }
}

/** The hotkeys of one section. One that isn't allowed or that an earlier one has taken is left empty. */
export function readHotkeys<Key extends string>(
  source: JsonRecord,
  keys: readonly Key[],
): Record<Key, string> {
  const taken = new Set([''])
  const hotkeys = keys.map(key => {
    const hotkey = acceptedHotkey(source[key])
    if (taken.has(hotkey)) return [key, '']
    taken.add(hotkey)
    return [key, hotkey]
  })
  return Object.fromEntries(hotkeys)
}

/** For a partial section: hotkeys that it doesn't mention stay out of it, and so keep what is stored. */
export function normalizeOverlayShortcutKeys(source: unknown, keys: readonly string[]): unknown {
  if (!isRecord(source)) return source
  return {
    ...source,
    ...readHotkeys(
      source,
      keys.filter(key => Object.hasOwn(source, key)),
    ),
  }
}
