import type { ComponentChildren } from 'preact'
import { useId } from 'preact/hooks'

/** What every control is told about itself. */
export interface FieldProps {
  label: string
  /** What a screen reader calls it, where the label alone doesn't say whose it is. */
  spokenLabel?: string
  /** Where its place says what it is, as in a toolbar or a table row. Screen readers still get the label. */
  hideLabel?: boolean
  hint?: string
  error?: string
  disabled?: boolean
}

export interface ControlProps<Value> extends FieldProps {
  value: Value
  onChange(value: Value): void
}

/** Ties an element to its label, hint and error: spread it onto the element. */
export interface FieldLink {
  id: string
  disabled?: boolean
  'aria-label'?: string
  'aria-labelledby'?: string
  'aria-describedby'?: string
  'aria-invalid': boolean
}

interface FieldFrameProps extends FieldProps {
  /** Stands at the end of the label's line, as a slider's figure does. */
  aside?: ComponentChildren
  class?: string
  children(link: FieldLink): ComponentChildren
}

/** Label, hint and error around a control. All shared controls bring it; use it yourself for one of your own. */
export function Field({
  label,
  spokenLabel,
  hideLabel,
  hint,
  error,
  disabled,
  aside,
  children,
  ...rest
}: FieldFrameProps) {
  const id = useId()
  const notes = [error && `${id}-error`, hint && `${id}-hint`].filter(Boolean).join(' ')
  return (
    <div class={`labelled ${rest.class ?? ''}`} data-disabled={disabled || undefined}>
      <div class={hideLabel ? 'unseen' : 'field-label'}>
        <label id={`${id}-label`} for={id}>
          {label}
        </label>
        {aside}
      </div>
      {children({
        id,
        disabled,
        ...(spokenLabel ? { 'aria-label': spokenLabel } : { 'aria-labelledby': `${id}-label` }),
        'aria-describedby': notes || undefined,
        'aria-invalid': Boolean(error),
      })}
      {error && (
        <p class="field-error" id={`${id}-error`} role="alert">
          {error}
        </p>
      )}
      {hint && (
        <p class="hint" id={`${id}-hint`}>
          {hint}
        </p>
      )}
    </div>
  )
}
