import { Glyph } from '../../../shared/controls/glyph.tsx'
import { shortcutParts } from './pad-keys.ts'

export const TAKEN = 'Another app already uses this shortcut. Pick a different one.'

export function KeyCaps({ shortcut, isTaken }: { shortcut: string; isTaken?: boolean }) {
  return (
    <span class="key-caps" data-warning={isTaken || undefined} title={isTaken ? TAKEN : undefined}>
      {isTaken && <Glyph name="warning" />}
      {shortcutParts(shortcut).map(part => (
        <kbd key={part}>{part}</kbd>
      ))}
    </span>
  )
}
