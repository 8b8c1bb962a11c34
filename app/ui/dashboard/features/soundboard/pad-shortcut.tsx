import type { PadShortcutStatus } from '#contracts/features/soundboard.ts'
import { Button } from '../../../shared/controls/button.tsx'
import type { ShortcutNote } from '../../../shared/controls/shortcut-field.tsx'
import { beginCapture, endCapture, handleCaptureKey } from './capture.ts'
import { setShortcut } from './editing.ts'
import { KEY_PROBLEMS, KeyCaps } from './key-caps.tsx'
import { capture, padAt, savedPads, saveFailed, statuses } from './state.ts'

const STATUS_TEXT: Partial<Record<PadShortcutStatus, string>> = {
  ready:
    'Ready — works in any app, including your game. Zintra takes this combo, so other apps won’t receive it.',
  off: 'Shortcuts are switched off.',
  missing: 'This pad’s sound is missing.',
  none: 'No shortcut yet.',
  ...KEY_PROBLEMS,
}

function noteFor(index: number): Partial<ShortcutNote> {
  if (capture.value?.refusal) return { text: capture.value.refusal, isWarning: true }
  if (capture.value) return { text: 'Press your shortcut now. Esc cancels, Backspace removes it.' }
  const pad = padAt(index)
  if (!pad) return { text: 'Pick a sound first.' }
  if (!pad.shortcut) return { text: STATUS_TEXT.none }
  const saved = savedPads.value?.[index]
  if (saved?.shortcut !== pad.shortcut || saved.soundId !== pad.soundId) {
    if (!saveFailed.value) return { text: 'Saving…' }
    return { text: 'Not saved yet. Fix the error above to use this shortcut.', isWarning: true }
  }
  const status = statuses.value[index]
  return { text: status && STATUS_TEXT[status], isWarning: status && status in KEY_PROBLEMS }
}

export function PadShortcut({ index }: { index: number }) {
  const pad = padAt(index)
  const note = noteFor(index)
  const idleText = pad?.shortcut ? 'Change' : 'Set shortcut'
  return (
    <div class="labelled pad-shortcut">
      <span class="field-label">Shortcut</span>
      <div class="row">
        {pad?.shortcut ? <KeyCaps shortcut={pad.shortcut} /> : <span class="soft">None</span>}
        <button
          type="button"
          class={`button small ${capture.value ? 'primary' : 'plain'}`}
          disabled={!pad}
          onClick={({ detail }) => {
            // After a double-click the keys would go to whatever holds them, in mid-stream.
            if (detail <= 1) capture.value ? endCapture() : beginCapture()
          }}
          onKeyDown={event => handleCaptureKey(index, event)}
          // Also when the whole window loses the focus.
          onBlur={endCapture}
        >
          {capture.value ? 'Press keys…' : idleText}
        </button>
        {pad?.shortcut && (
          <Button small onClick={() => setShortcut(index, null)}>
            Remove
          </Button>
        )}
      </div>
      <p role="status" data-warning={note.isWarning || undefined}>
        {note.text}
      </p>
      <p class="hint">Ctrl or Alt with a letter, number or F-key — or a spare F13–F24 key.</p>
    </div>
  )
}
