import { useState } from 'preact/hooks'
import { type ControlProps, Field } from './field.tsx'
import { listOptions, type Options } from './options.ts'

interface SelectProps<Value extends string | number> extends ControlProps<Value> {
  options: Options<NoInfer<Value>>
  /** Shown while the value is none of the options. */
  placeholder?: string
}

const FEW = 100

export function Select<Value extends string | number>(props: SelectProps<Value>) {
  const { value, onChange, placeholder = 'Choose…' } = props
  const options = listOptions<Value>(props.options)
  // A list of 200 alerts, each with 200 sounds, would be 40,000 elements: a long list comes with the hand.
  const [isNear, setNear] = useState(options.length <= FEW)
  const shown = isNear ? options : options.filter(option => option.value === value)
  const pick = (picked: string) => onChange(options.find(option => String(option.value) === picked)!.value)
  return (
    <Field {...props}>
      {link => (
        <select
          {...link}
          class="field"
          value={value}
          onPointerEnter={({ currentTarget }) => {
            // What is chosen may be too long for the field.
            currentTarget.title = currentTarget.selectedOptions[0]?.label ?? ''
            setNear(true)
          }}
          onFocus={() => setNear(true)}
          onChange={event => pick(event.currentTarget.value)}
        >
          {!options.some(option => option.value === value) && (
            <option value={value} disabled hidden>
              {placeholder}
            </option>
          )}
          {shown.map(option => (
            <option key={option.value} value={option.value} disabled={option.disabled}>
              {option.label}
            </option>
          ))}
        </select>
      )}
    </Field>
  )
}
