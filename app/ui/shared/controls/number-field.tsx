import { type ControlProps, Field } from './field.tsx'
import { readTypedNumber, spellNumber } from './typed-number.ts'
import { useDraft } from './use-draft.ts'

interface NumberFieldProps extends ControlProps<number> {
  min: number
  max?: number
  /** What an arrow key adds. Fractions are taken only where the step is one. */
  step?: number
  unit?: string
  /** Taken when the field is left empty; otherwise the number comes back that it held before the typing. */
  whenEmpty?: number
}

const DIRECTIONS: Record<string, number> = { ArrowUp: 1, ArrowDown: -1 }

/** Hands on numbers within its limits only. Left with one beyond them, it takes the nearest limit. */
export function NumberField({
  value,
  onChange,
  min,
  max,
  step = 1,
  unit,
  whenEmpty,
  ...field
}: NumberFieldProps) {
  const isWhole = Number.isInteger(step)
  const limit = (number: number) => Math.min(max ?? Number.MAX_SAFE_INTEGER, Math.max(min, number))
  const range =
    max === undefined
      ? `${min.toLocaleString()} or more`
      : `${min.toLocaleString()} to ${max.toLocaleString()}`
  const draft = useDraft(value, onChange, text => {
    const number = readTypedNumber(text, isWhole)
    return limit(number) === number
      ? { value: number }
      : { problem: `Enter a ${isWhole ? 'whole ' : ''}number, ${range}.` }
  })

  function settle() {
    const text = draft.text?.trim()
    const number = readTypedNumber(text ?? '', isWhole)
    if (text === '') {
      if (whenEmpty !== undefined) onChange(whenEmpty)
      draft.drop()
    } else if (draft.problem && !Number.isNaN(number)) {
      onChange(limit(number))
      draft.drop()
    } else draft.settle()
  }

  /** The explanation goes and all below it moves up: not before the button of the mouse is up, or the click would miss. */
  function leave() {
    if (document.body.matches(':active')) addEventListener('pointerup', settle, { once: true })
    else settle()
  }

  function pressKey(event: KeyboardEvent) {
    if (event.key === 'Enter') settle()
    const direction = DIRECTIONS[event.key]
    if (!direction) return
    event.preventDefault()
    draft.drop()
    // Rounded, or 0.1 and 0.2 would make 0.30000000000000004.
    onChange(limit(Number((value + direction * step).toFixed(6))))
  }

  return (
    <Field {...field} error={draft.problem ?? field.error}>
      {link => (
        <div class="field number-field">
          <input
            {...link}
            type="text"
            role="spinbutton"
            inputMode={isWhole ? 'numeric' : 'decimal'}
            autocomplete="off"
            aria-valuenow={value}
            aria-valuemin={min}
            aria-valuemax={max}
            value={draft.text ?? spellNumber(value)}
            onInput={event => draft.type(event.currentTarget.value)}
            onKeyDown={pressKey}
            onBlur={leave}
          />
          {unit && <span>{unit}</span>}
        </div>
      )}
    </Field>
  )
}
