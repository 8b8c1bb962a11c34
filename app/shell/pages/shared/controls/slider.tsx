import { type ControlProps, Field } from './field.tsx'

interface SliderProps extends ControlProps<number> {
  min: number
  max: number
  step?: number
  /** Follows the figure as it is: `%`, `px`, ` s`. */
  unit?: string
  /** Writes the figure where a unit won't do. */
  format?(value: number): string
}

export function Slider({ value, onChange, min, max, step = 1, unit = '', format, ...field }: SliderProps) {
  const figure = format?.(value) ?? `${value}${unit}`
  return (
    <Field {...field} aside={<b aria-hidden="true">{figure}</b>}>
      {link => (
        <input
          {...link}
          type="range"
          class="slider"
          min={min}
          max={max}
          step={step}
          value={value}
          aria-valuetext={figure}
          style={{ '--filled': (value - min) / (max - min || 1) }}
          onInput={event => onChange(event.currentTarget.valueAsNumber)}
        />
      )}
    </Field>
  )
}
