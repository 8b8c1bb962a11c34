import type { FieldProps } from './field.tsx'
import { NumberField } from './number-field.tsx'

interface MinutesFieldProps extends FieldProps {
  seconds: number
  onChange(seconds: number): void
}

/** Whole seconds, up to a day, shown and typed as minutes. */
export function MinutesField({ seconds, onChange, ...field }: MinutesFieldProps) {
  return (
    <NumberField
      {...field}
      min={0}
      max={1440}
      step={0.25}
      whenEmpty={0}
      value={Number((seconds / 60).toFixed(2))}
      onChange={minutes => onChange(Math.round(minutes * 60))}
    />
  )
}
