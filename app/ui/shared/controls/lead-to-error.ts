/**
 * For a Save button: whether a field within `place` refuses its text. The value beneath is an older one, and storing that
 * would look as if the text had been taken.
 */
export function leadToError(place: string): boolean {
  const field = document.querySelector<HTMLElement>(`${place} [aria-invalid="true"]`)
  field?.focus()
  return field !== null
}
