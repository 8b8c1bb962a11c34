import type { JSX } from 'preact'
import { useEffect, useRef, useState } from 'preact/hooks'
import { renderPicker } from '../../../../overlay/shared/font-registry.ts'
import { type Control, type FormGroup, isColor, valueAt } from './form.ts'

interface ControlProps<Kind extends Control['kind'] = Control['kind']> {
  control: Extract<Control, { kind: Kind }>
  value: unknown
  onChange(value: unknown): void
}

function Select({ control, value, onChange }: ControlProps<'select'>) {
  return (
    <label class="labelled">
      {control.label}
      <select class="field" value={value as string} onChange={event => onChange(event.currentTarget.value)}>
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
  const shown = Math.round((value as number) * scale)
  return (
    <label class="labelled">
      <span class="slider-label">
        {label}
        <b>{shown + unit}</b>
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
    <label class="switch">
      <span>
        {control.label}
        <small class="hint">{control.hint}</small>
      </span>
      <input
        type="checkbox"
        checked={value as boolean}
        onChange={event => onChange(event.currentTarget.checked)}
      />
    </label>
  )
}

function ColorField({ control, value, onChange }: ControlProps<'color'>) {
  const color = value as string
  /** What is being typed stands in the box as it is, while only whole colours count. */
  const [typed, setTyped] = useState<string | null>(null)
  const isWhole = typed === null || isColor(typed)
  /** The picker stays at the last whole one meanwhile. */
  const picked = useRef(color)
  if (isWhole) picked.current = color
  return (
    <div class="labelled">
      <span>{control.label}</span>
      <div class="color">
        <input
          type="color"
          aria-label={`${control.label}, picker`}
          value={picked.current}
          onInput={event => onChange(event.currentTarget.value)}
        />
        <input
          class="field"
          aria-label={control.label}
          aria-invalid={!isWhole}
          value={typed ?? color}
          maxLength={7}
          spellcheck={false}
          onInput={event => {
            setTyped(event.currentTarget.value)
            onChange(event.currentTarget.value)
          }}
          onBlur={() => setTyped(null)}
        />
      </div>
    </div>
  )
}

function FontField({ control, value, onChange }: ControlProps<'font'>) {
  const box = useRef<HTMLDivElement>(null)
  const shown = useRef<unknown>(undefined)
  useEffect(() => {
    // After a pick the picker shows it already, and drawing it anew would take its focus away.
    if (value !== shown.current) renderPicker(box.current, { selected: value })
    shown.current = value
  }, [value])

  function pick(event: CustomEvent<{ value: string }>) {
    shown.current = event.detail.value
    onChange(event.detail.value)
  }

  return (
    <div class="labelled">
      <span>{control.label}</span>
      <div ref={box} onzintra-font-change={pick} />
    </div>
  )
}

const CONTROLS = { select: Select, slider: Slider, switch: Switch, color: ColorField, font: FontField }

interface FormProps {
  groups: readonly FormGroup[]
  section: object
  onChange(control: Control, value: unknown): void
}

export function Form({ groups, section, onChange }: FormProps) {
  return groups.map(({ title, controls = [], groups: inner = [] }) => (
    <fieldset class="group" key={title}>
      <legend>{title}</legend>
      {controls.map(control => {
        const { path, half } = control
        if (control.kind === 'color' && control.when) {
          if (valueAt(section, control.when.path) !== control.when.is) return null
        }
        const Field = CONTROLS[control.kind] as (props: ControlProps) => JSX.Element
        return (
          <div class={half ? 'half' : undefined} key={path}>
            <Field
              control={control}
              value={valueAt(section, path)}
              onChange={value => onChange(control, value)}
            />
          </div>
        )
      })}
      <Form groups={inner} section={section} onChange={onChange} />
    </fieldset>
  ))
}
