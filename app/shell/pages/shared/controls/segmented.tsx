import { type ControlProps, Field } from './field.tsx'
import { listOptions, type Options } from './options.ts'

interface SegmentedProps<Value extends string | number> extends ControlProps<Value> {
  options: Options<NoInfer<Value>>
}

/** One of two to five short choices, all in sight. For more, take a `Select`. */
export function Segmented<Value extends string | number>(props: SegmentedProps<Value>) {
  return (
    <Field {...props}>
      {({ disabled, ...link }) => (
        <div {...link} class="segmented" role="radiogroup">
          {listOptions<Value>(props.options).map(option => (
            <label key={option.value}>
              <input
                type="radio"
                name={link.id}
                checked={option.value === props.value}
                disabled={disabled || option.disabled}
                onChange={() => props.onChange(option.value)}
              />
              {option.label}
            </label>
          ))}
        </div>
      )}
    </Field>
  )
}
