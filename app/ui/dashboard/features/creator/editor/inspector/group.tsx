import type { ComponentChildren } from 'preact'

/** Several controls under one label. */
export function Group({
  label,
  error,
  children,
}: {
  label: string
  error?: string
  children: ComponentChildren
}) {
  return (
    <fieldset class="labelled">
      <legend class="field-label">{label}</legend>
      {children}
      {error && (
        <p class="field-error" role="alert">
          {error}
        </p>
      )}
    </fieldset>
  )
}
