import { type ControlProps, Field } from './field.tsx'
import { useDraft } from './use-draft.ts'

/** Hands on whole colours only, as `#rrggbb`. */
export function ColorField({ value, onChange, ...field }: ControlProps<string>) {
  const draft = useDraft(value, onChange, text => {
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
            value={value}
            onInput={event => onChange(event.currentTarget.value)}
          />
          <input
            {...link}
            value={draft.text ?? value}
            maxLength={7}
            autocomplete="off"
            spellcheck={false}
            onInput={event => draft.type(event.currentTarget.value)}
            onBlur={draft.drop}
          />
        </div>
      )}
    </Field>
  )
}
