import './font-field.css'
import { useEffect, useRef } from 'preact/hooks'
import { resolveFont } from '#contracts/fonts.ts'
import { renderPicker } from '#overlay/shared/font-registry.ts'
import { type ControlProps, Field } from './field.tsx'

/** Takes a font's id or name, and hands on its id. */
export function FontField({ value, onChange, ...field }: ControlProps<string>) {
  const box = useRef<HTMLFieldSetElement>(null)
  const shown = useRef<string | undefined>(undefined)
  const { id } = resolveFont(value)
  useEffect(() => {
    // After a pick the picker shows it already, and drawing it anew would take its focus away.
    if (id !== shown.current) renderPicker(box.current, { selected: id })
    shown.current = id
  }, [id])

  function pick(event: CustomEvent<{ value: string }>) {
    shown.current = event.detail.value
    onChange(event.detail.value)
  }

  return (
    <Field {...field}>
      {link => <fieldset {...link} class="font-field" ref={box} onzintra-font-change={pick} />}
    </Field>
  )
}
