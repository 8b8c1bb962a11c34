import type { PadShortcutStatus } from '#contracts/features/soundboard.ts'
import { Glyph } from '../../../shared/controls/glyph.tsx'
import { shortcutParts } from './pad-keys.ts'

/** For the keys that somebody else holds. */
export const KEY_PROBLEMS: Partial<Record<PadShortcutStatus, string>> = {
  taken: 'Another app already uses this shortcut. Pick a different one.',
  duplicate: 'Another Zintra feature already uses this shortcut. Pick a different one.',
}

export function KeyCaps({ shortcut, status }: { shortcut: string; status?: PadShortcutStatus }) {
  const problem = status && KEY_PROBLEMS[status]
  return (
    <span class="key-caps" data-warning={problem ? true : undefined} title={problem}>
      {problem && <Glyph name="warning" />}
      {shortcutParts(shortcut).map(part => (
        <kbd key={part}>{part}</kbd>
      ))}
    </span>
  )
}
