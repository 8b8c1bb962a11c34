import './preset-field.css'
import type { ComponentChildren } from 'preact'
import { type ControlProps, Field } from './field.tsx'

export interface Preset {
  label: string
  /** SVG shapes for a dark tile of 100 × 70. */
  picture: ComponentChildren
}

interface PresetFieldProps<Value extends string> extends ControlProps<Value> {
  options: Readonly<Record<Value, Preset>>
  /** Of a tile, in place of the 70. */
  height?: number
}

/** One of a few looks, chosen by its picture. */
export function PresetField<Value extends string>({
  value,
  onChange,
  options,
  height = 70,
  ...field
}: PresetFieldProps<Value>) {
  return (
    <Field {...field}>
      {link => (
        <fieldset {...link} class="preset-field">
          {Object.entries<Preset>(options).map(([preset, { label, picture }]) => (
            <button
              type="button"
              key={preset}
              aria-pressed={preset === value}
              onClick={() => onChange(preset as Value)}
            >
              <svg viewBox={`0 0 100 ${height}`} aria-hidden="true">
                {picture}
              </svg>
              {label}
            </button>
          ))}
        </fieldset>
      )}
    </Field>
  )
}
