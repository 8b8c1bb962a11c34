import { type ControlProps, Field } from './field.tsx'
import { listOptions, type Options } from './options.ts'

export interface ChoiceProps<Value extends string | number> extends ControlProps<Value> {
  options: Options<NoInfer<Value>>
}

/** The buttons of a radio group. `group` ties them together. */
export function Radios<Value extends string | number>({
  group,
  ...props
}: ChoiceProps<Value> & { group: string }) {
  return (
    <>
      {listOptions<Value>(props.options).map(option => (
        <label key={option.value} title={option.title}>
          <input
            type="radio"
            name={group}
            aria-label={option.spokenLabel}
            checked={option.value === props.value}
            disabled={props.disabled || option.disabled}
            onChange={() => props.onChange(option.value)}
          />
          {option.label}
        </label>
      ))}
    </>
  )
}

/** One of many or of long choices, all in sight. Several columns are filled one after the other. */
export function RadioGroup<Value extends string | number>({
  columns = 1,
  ...props
}: ChoiceProps<Value> & { columns?: number }) {
  const rows = Math.ceil(listOptions<Value>(props.options).length / columns)
  return (
    <Field {...props}>
      {({ disabled: _disabled, ...link }) => (
        <div {...link} class="radio-group" role="radiogroup" style={{ '--rows': rows }}>
          <Radios<Value> {...props} group={link.id} />
        </div>
      )}
    </Field>
  )
}
