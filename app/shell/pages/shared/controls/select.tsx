import { type ControlProps, Field } from './field.tsx'
import { listOptions, type Options } from './options.ts'

interface SelectProps<Value extends string | number> extends ControlProps<Value> {
  options: Options<NoInfer<Value>>
  /** Shown while the value is none of the options. */
  placeholder?: string
}

export function Select<Value extends string | number>(props: SelectProps<Value>) {
  const { value, onChange, placeholder = 'Choose…' } = props
  const options = listOptions<Value>(props.options)
  const pick = (picked: string) => onChange(options.find(option => String(option.value) === picked)!.value)
  return (
    <Field {...props}>
      {link => (
        <select {...link} class="field" value={value} onChange={event => pick(event.currentTarget.value)}>
          {!options.some(option => option.value === value) && (
            <option value={value} disabled hidden>
              {placeholder}
            </option>
          )}
          {options.map(option => (
            <option key={option.value} value={option.value} disabled={option.disabled}>
              {option.label}
            </option>
          ))}
        </select>
      )}
    </Field>
  )
}
