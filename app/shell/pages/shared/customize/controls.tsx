import type { JSX } from 'preact'
import { useEffect, useRef, useState } from 'preact/hooks'
import { renderPicker } from '../../../../overlay/shared/font-registry.ts'
import { type AnyControl as Control, isColor } from './form.ts'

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

/** One row of the form's table, as the control that it names. */
export function FormControl(props: ControlProps) {
  const Shown = CONTROLS[props.control.kind] as (props: ControlProps) => JSX.Element
  return <Shown {...props} />
}
