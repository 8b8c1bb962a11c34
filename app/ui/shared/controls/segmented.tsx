import { Field } from './field.tsx'
import { type ChoiceProps, Radios } from './radio-group.tsx'

/** One of two to five short choices, all in sight. For more, take a `Select`. */
export function Segmented<Value extends string | number>(props: ChoiceProps<Value>) {
  return (
    <Field {...props}>
      {({ disabled: _disabled, ...link }) => (
        <div {...link} class="segmented" role="radiogroup">
          <Radios<Value> {...props} group={link.id} />
        </div>
      )}
    </Field>
  )
}
