import { useEffect, useState } from 'preact/hooks'
import { Button } from './button.tsx'
import { Field, type FieldProps } from './field.tsx'
import { toast } from './toast.ts'

const COPIED_MS = 2000

/** An address that is pasted into another program. */
export function AddressField({ value, ...field }: FieldProps & { value: string }) {
  const [isCopied, setIsCopied] = useState(false)
  useEffect(() => {
    if (!isCopied) return
    const timer = setTimeout(() => setIsCopied(false), COPIED_MS)
    return () => clearTimeout(timer)
  }, [isCopied])

  async function copy(): Promise<void> {
    try {
      await navigator.clipboard.writeText(value)
      setIsCopied(true)
    } catch {
      toast('Could not copy. Please copy the URL manually.', 'error')
    }
  }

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
          <Button class="address-copy" title={`Copy ${field.label}`} disabled={field.disabled} onClick={copy}>
            {isCopied ? 'Copied!' : 'Copy'}
          </Button>
        </div>
      )}
    </Field>
  )
}
