import { useEffect, useRef, useState } from 'preact/hooks'
import { renderPicker } from '../../../../overlay/shared/font-registry.ts'
import { type Control, type FormGroup, valueAt } from './form.ts'

interface ControlProps<Kind extends Control['kind'] = Control['kind']> {
  control: Extract<Control, { kind: Kind }>
  value: unknown
  onChange(value: unknown): void
}

function Select({ control, value, onChange }: ControlProps<'select'>) {
  return (
    <label class="control">
      {control.label}
      <select class="field" value={String(value)} onChange={event => onChange(event.currentTarget.value)}>
        {Object.entries(control.options).map(([option, label]) => (
          <option value={option} key={option}>
            {label}
          </option>
        ))}
      </select>
    </label>
  )
}

function Slider({ control, value, onChange }: ControlProps<'slider'>) {
  const { label, min, max, unit = '', scale = 1 } = control
  const shown = Math.round(Number(value) * scale) || 0
  return (
    <label class="control">
      <span class="control-value">
        {label}
        <output>
          {shown}
          {unit}
        </output>
      </span>
      <input
        type="range"
        min={min}
        max={max}
        value={shown}
        onInput={event => onChange(event.currentTarget.valueAsNumber / scale)}
      />
    </label>
  )
}

function Switch({ control, value, onChange }: ControlProps<'switch'>) {
  return (
    <label class="control switch">
      <span>
        {control.label}
        <small class="hint">{control.hint}</small>
      </span>
      <input
        type="checkbox"
        checked={value !== false}
        onChange={event => onChange(event.currentTarget.checked)}
      />
    </label>
  )
}

const COLOR = /^#[0-9a-f]{6}$/i

/** A colour that is being typed stays in its box; only a whole one reaches the settings. */
function ColorField({ control, value, onChange }: ControlProps<'color'>) {
  const color = String(value)
  const [draft, setDraft] = useState(color)
  useEffect(() => setDraft(color), [color])
  return (
    <div class="control">
      <span>{control.label}</span>
      <div class="color">
        <input
          type="color"
          aria-label={`${control.label}, picker`}
          value={color}
          onInput={event => onChange(event.currentTarget.value)}
        />
        <input
          class="field"
          aria-label={control.label}
          aria-invalid={!COLOR.test(draft)}
          value={draft}
          maxLength={7}
          spellcheck={false}
          onInput={event => {
            const typed = event.currentTarget.value
            setDraft(typed)
            if (COLOR.test(typed)) onChange(typed.toLowerCase())
          }}
          onBlur={() => setDraft(color)}
        />
      </div>
    </div>
  )
}

function FontField({ control, value, onChange }: ControlProps<'font'>) {
  const box = useRef<HTMLDivElement>(null)
  useEffect(() => {
    renderPicker(box.current, { selected: value })
  }, [value])
  useEffect(() => {
    const pick = (event: Event) => onChange((event as CustomEvent<{ value: string }>).detail.value)
    box.current!.addEventListener('zintra-font-change', pick)
    return () => box.current?.removeEventListener('zintra-font-change', pick)
  }, [onChange])
  return (
    <div class="control">
      <span>{control.label}</span>
      <div ref={box} />
    </div>
  )
}

const CONTROLS = { select: Select, slider: Slider, switch: Switch, color: ColorField, font: FontField }

interface FormProps {
  groups: readonly FormGroup[]
  section: object
  onChange(path: string, value: unknown): void
}

export function Form({ groups, section, onChange }: FormProps) {
  return groups.map(group => (
    <fieldset class={group.nested ? 'group nested' : 'group'} key={group.title}>
      <legend>{group.title}</legend>
      {group.controls.map(control => {
        if (control.kind === 'color' && control.when && !control.when(section)) return null
        const Field = CONTROLS[control.kind] as (props: ControlProps) => preact.JSX.Element
        return (
          <Field
            key={control.path}
            control={control}
            value={valueAt(section, control.path)}
            onChange={value => onChange(control.path, value)}
          />
        )
      })}
    </fieldset>
  ))
}
