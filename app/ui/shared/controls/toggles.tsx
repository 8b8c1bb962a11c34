import { type ControlProps, Field } from './field.tsx'

/** Turns something on or off. */
export function Switch({ value, onChange, ...field }: ControlProps<boolean>) {
  return (
    <Field {...field} class="switch-field">
      {link => (
        <input
          {...link}
          type="checkbox"
          role="switch"
          aria-checked={value}
          checked={value}
          onChange={event => onChange(event.currentTarget.checked)}
        />
      )}
    </Field>
  )
}

/** Picks some of several, or agrees to something. */
export function Checkbox({ value, onChange, ...field }: ControlProps<boolean>) {
  return (
    <Field {...field} class="checkbox-field">
      {link => (
        <input
          {...link}
          type="checkbox"
          checked={value}
          onChange={event => onChange(event.currentTarget.checked)}
        />
      )}
    </Field>
  )
}
