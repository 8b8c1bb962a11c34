import { ColorField } from '../controls/color-field.tsx'
import { FontField } from '../controls/font-field.tsx'
import { Select } from '../controls/select.tsx'
import { Slider } from '../controls/slider.tsx'
import { Switch } from '../controls/toggles.tsx'
import type { AnyControl } from './form.ts'

interface FormControlProps {
  control: AnyControl
  value: unknown
  onChange(value: unknown): void
}

/** One row of a form's table, as the shared control that it names. */
export function FormControl({ control, value, onChange }: FormControlProps) {
  const field = { label: control.label, hint: control.hint, onChange }
  switch (control.kind) {
    case 'switch':
      return <Switch {...field} value={Boolean(value)} />
    case 'color':
      return <ColorField {...field} value={String(value)} />
    case 'font':
      return <FontField {...field} value={String(value)} />
    case 'select':
      return <Select {...field} value={String(value)} options={control.options as Record<string, string>} />
    case 'slider': {
      const { min, max, unit, scale = 1 } = control
      return (
        <Slider
          {...field}
          {...{ min, max, unit }}
          value={Math.round(Number(value) * scale)}
          onChange={shown => onChange(shown / scale)}
        />
      )
    }
  }
}
