import { Button } from './button.tsx'
import { type ControlProps, Field } from './field.tsx'
import { useDraft } from './use-draft.ts'

interface ColorFieldProps extends ControlProps<string> {
  /** Lets the value be empty, which reads "Auto": this is the colour that applies then. */
  auto?: string
}

/** Hands on whole colours only, as `#rrggbb`. */
export function ColorField({ value, onChange, auto, ...field }: ColorFieldProps) {
  const draft = useDraft(value, onChange, text => {
    if (auto && text.trim() === '') return { value: '' }
    const digits = /^#?([0-9a-f]{6})$/i.exec(text.trim())?.[1]
    return digits ? { value: `#${digits.toLowerCase()}` } : { problem: 'Six digits, as in #a855f7.' }
  })
  return (
    <Field {...field} error={draft.problem ?? field.error}>
      {link => (
        <div class="field color-field">
          <input
            type="color"
            aria-label={`${field.label}, picker`}
            disabled={field.disabled}
            value={value || auto}
            onInput={event => onChange(event.currentTarget.value)}
          />
          <input
            {...link}
            value={draft.text ?? value}
            placeholder={auto && 'Auto'}
            maxLength={7}
            autocomplete="off"
            spellcheck={false}
            onInput={event => draft.type(event.currentTarget.value)}
            onBlur={draft.settle}
          />
          {auto && (
            <Button
              kind="quiet"
              small
              label={`${field.label}, auto`}
              disabled={field.disabled}
              onClick={() => {
                draft.drop()
                onChange('')
              }}
            >
              Auto
            </Button>
          )}
        </div>
      )}
    </Field>
  )
}
