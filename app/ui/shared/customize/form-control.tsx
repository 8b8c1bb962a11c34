import { resolveFont } from '#contracts/fonts.ts'
import { ColorField } from '../controls/color-field.tsx'
import { FontField } from '../controls/font-field.tsx'
import { NumberField } from '../controls/number-field.tsx'
import { type Preset, PresetField } from '../controls/preset-field.tsx'
import { Segmented } from '../controls/segmented.tsx'
import { Select } from '../controls/select.tsx'
import { ShortcutField } from '../controls/shortcut-field.tsx'
import { Slider } from '../controls/slider.tsx'
import { TextField } from '../controls/text-field.tsx'
import { Switch } from '../controls/toggles.tsx'
import { type AnyControl, onStep, valueAt } from './form.ts'
import { GiftControl } from './gift-control.tsx'

interface FormControlProps {
  control: AnyControl
  /** Every control of the form, this one too. */
  all: readonly AnyControl[]
  section: object
  defaults: object
  /** New values by their paths. */
  onChange(values: Record<string, unknown>): void
}

/** One row of a form's table, as the shared control that it names. Showing a value never changes it. */
export function FormControl({ control, all, section, defaults, onChange: change }: FormControlProps) {
  const { label, hideLabel, hint, path } = control
  const fallback = valueAt(defaults, path)
  const value = valueAt(section, path) ?? fallback
  const text = String(value ?? '')
  const onChange = (edited: unknown) => change({ [path]: edited })
  const field = { label, hideLabel, hint, onChange, value: text, disabled: control.disabled?.(section) }

  switch (control.kind) {
    case 'switch':
      return <Switch {...field} value={value !== false} />
    case 'text':
      return <TextField {...field} maxLength={control.maxLength} placeholder={control.placeholder} />
    case 'color':
      return <ColorField {...field} />
    case 'font':
      return <FontField {...field} onChange={id => onChange(control.byName ? resolveFont(id).name : id)} />
    case 'select':
      return <Select {...field} options={control.options as Record<string, string>} />
    case 'segmented':
      return <Segmented {...field} options={control.options as Record<string, string>} />
    case 'presets': {
      const options = control.options as Record<string, Preset>
      return <PresetField {...field} value={control.aliases?.[text] ?? text} options={options} />
    }
    case 'modes':
      return (
        <div class="stack">
          {Object.entries(control.options as Record<string, string>).map(([mode, name]) => (
            <Switch
              key={mode}
              label={name}
              hint={label}
              value={mode === text.toLowerCase()}
              onChange={isOn => onChange(isOn ? mode : control.none)}
            />
          ))}
        </div>
      )
    case 'number': {
      const { min, max, step, unit } = control
      const whenEmpty = control.hasNoDefault ? undefined : Number(fallback)
      return <NumberField {...field} {...{ min, max, step, unit, whenEmpty }} value={Number(value) || 0} />
    }
    case 'slider': {
      const { min, max, step, unit, scale = 1 } = control
      return (
        <Slider
          {...field}
          {...{ min, max, step, unit }}
          value={onStep(Number(value) * scale, step)}
          onChange={shown => onChange(shown / scale)}
        />
      )
    }
    case 'shortcut': {
      const others = all.filter(other => other.kind === 'shortcut' && other !== control)
      const check = (shortcut: string) => {
        const owner = others.find(other => valueAt(section, other.path) === shortcut)
        return owner && `Already used by ${owner.label}.`
      }
      return (
        <ShortcutField
          {...field}
          check={check}
          note={control.note?.(text)}
          removeLabel={control.removeLabel}
        />
      )
    }
    case 'gift':
      return (
        <GiftControl
          label={label}
          value={{ id: text, name: String(valueAt(section, control.namePath) ?? '') }}
          onChange={({ id, name, imageUrl }) =>
            change({ [path]: id, [control.namePath]: name, [control.imagePath]: imageUrl })
          }
        />
      )
  }
}
