import { Button } from './button.tsx'
import { Field, type FieldProps } from './field.tsx'
import { toast } from './toast.ts'

export async function copyText(text: string, copied: string): Promise<void> {
  try {
    await navigator.clipboard.writeText(text)
    toast(copied, 'success')
  } catch {
    toast('Could not copy. Select the text and copy it yourself.', 'error')
  }
}

interface AddressFieldProps extends FieldProps {
  value: string
  /** What the toast says. */
  copied?: string
}

/** An address that is pasted into another program. */
export function AddressField({ value, copied = 'Address copied', ...field }: AddressFieldProps) {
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
            icon="copy"
            title={`Copy ${field.label}`}
            disabled={field.disabled}
            onClick={() => copyText(value, copied)}
          >
            Copy
          </Button>
        </div>
      )}
    </Field>
  )
}
