import './shortcut-field.css'
import type { TargetedKeyboardEvent } from 'preact'
import { useState } from 'preact/hooks'
import { desktop } from '../desktop-api.ts'
import { Button } from './button.tsx'
import { type ControlProps, Field } from './field.tsx'
import { shortcutFromEvent } from './shortcut-keys.ts'

export interface ShortcutNote {
  text: string
  isWarning?: boolean
}

const STATUS_TEXT = {
  ready: 'Ready',
  off: 'Off',
  taken: 'Another app is using this key',
  duplicate: 'Same key as another Zintra overlay',
}

/** How a saved key fared when the core process registered it. */
export function lastSavedNote(
  status: keyof typeof STATUS_TEXT | 'none' | undefined,
  texts: Partial<typeof STATUS_TEXT> = {},
): ShortcutNote | undefined {
  if (!status || status === 'none') return undefined
  const isWarning = status === 'taken' || status === 'duplicate'
  return { text: `Last saved: ${texts[status] ?? STATUS_TEXT[status]}`, isWarning }
}

interface ShortcutFieldProps extends ControlProps<string> {
  /** Why a shortcut can't be had here, mostly because a neighbour has it. */
  check?(shortcut: string): string | undefined
  /** Stands below the box, unless a press has just been refused. */
  note?: ShortcutNote
  removeLabel?: string
}

/** Takes a system-wide shortcut, such as `Ctrl+Alt+K`, from a key press. An empty text is no shortcut. */
export function ShortcutField(props: ShortcutFieldProps) {
  const { value, onChange, check, removeLabel = `Remove ${props.label}` } = props
  const [isListening, setListening] = useState(false)
  const [refusal, setRefusal] = useState('')
  const note = refusal ? { text: refusal, isWarning: true } : props.note

  function listen(isOn: boolean) {
    setListening(isOn)
    desktop?.listenForHotkey(isOn)
    setRefusal('')
  }

  function take(shortcut: string) {
    const problem = shortcut && check?.(shortcut)
    setRefusal(problem ?? '')
    if (!problem) onChange(shortcut)
  }

  function pressKey(event: TargetedKeyboardEvent<HTMLInputElement>) {
    if (event.key === 'Tab') return
    event.preventDefault()
    if (event.key === 'Escape') return event.currentTarget.blur()
    if (event.key === 'Backspace' || event.key === 'Delete') return take('')
    const reading = shortcutFromEvent(event)
    if (!reading) return
    if ('value' in reading) take(reading.value)
    else setRefusal(reading.problem)
  }

  return (
    <Field {...props} class="shortcut-field">
      {link => (
        <>
          <div class="field-line">
            <input
              {...link}
              class="field"
              readOnly
              value={value}
              placeholder={isListening ? 'Press your keys now...' : 'Click here, then press a key'}
              onFocus={() => listen(true)}
              onBlur={() => listen(false)}
              onKeyDown={pressKey}
            />
            <Button
              title="Remove this hotkey"
              label={removeLabel}
              disabled={props.disabled || !value}
              onClick={() => take('')}
            >
              Remove
            </Button>
          </div>
          <p class="shortcut-note" role="status" data-warning={note?.isWarning || undefined}>
            {note?.text}
          </p>
        </>
      )}
    </Field>
  )
}
