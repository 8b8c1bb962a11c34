import { Button } from './button.tsx'
import { Field, type FieldProps } from './field.tsx'
import { useCopy } from './use-copy.ts'

const COPIED_MS = 2000

/** An address that is pasted into another program. */
export function AddressField({ value, ...field }: FieldProps & { value: string }) {
  const { isCopied, copy } = useCopy(COPIED_MS)
  return (
    <Field {...field}>
      {link => (
        <div class="field-line">
          <input
            {...link}
            class="field address-field"
            readOnly
            value={value}
            onFocus={event => event.currentTarget.select()}
          />
          <Button
            class="address-copy"
            title={`Copy ${field.label}`}
            disabled={field.disabled}
            onClick={() => copy(value)}
          >
            {isCopied ? 'Copied!' : 'Copy'}
          </Button>
        </div>
      )}
    </Field>
  )
}
