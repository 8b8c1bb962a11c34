import type { ComponentChildren, TargetedEvent } from 'preact'
import { type ControlProps, Field } from './field.tsx'
import { useDraft } from './use-draft.ts'

interface TextProps extends ControlProps<string> {
  placeholder?: string
  maxLength?: number
  autofocus?: boolean
  /** Says what is wrong with a text. Such a text stays in the field, explained, and is not handed on. */
  check?(text: string): string | undefined
}

function useText({ value, onChange, check, error, placeholder, maxLength, autofocus }: TextProps) {
  const draft = useDraft(value, onChange, text => {
    const problem = check?.(text)
    return problem ? { problem } : { value: text }
  })
  return {
    settle: draft.settle,
    error: draft.problem ?? error,
    input: {
      class: 'field',
      dir: 'auto' as const,
      value: draft.text ?? value,
      placeholder,
      maxLength,
      autofocus,
      autocomplete: 'off',
      spellcheck: false,
      onInput: (event: TargetedEvent<HTMLInputElement | HTMLTextAreaElement>) =>
        draft.type(event.currentTarget.value),
      onBlur: draft.settle,
    },
  }
}

interface TextFieldProps extends TextProps {
  type?: 'text' | 'search' | 'password'
  /** Buttons that stand in line with the field. */
  children?: ComponentChildren
}

export function TextField({ type = 'text', children, ...props }: TextFieldProps) {
  const { error, input, settle } = useText(props)
  return (
    <Field {...props} error={error}>
      {link => (
        <div class="field-line">
          <input
            {...link}
            {...input}
            type={type as 'text'}
            onKeyDown={event => event.key === 'Enter' && settle()}
          />
          {children}
        </div>
      )}
    </Field>
  )
}

export function TextArea({ rows = 3, ...props }: TextProps & { rows?: number }) {
  const { error, input } = useText(props)
  return (
    <Field {...props} error={error}>
      {link => <textarea {...link} {...input} rows={rows} />}
    </Field>
  )
}
