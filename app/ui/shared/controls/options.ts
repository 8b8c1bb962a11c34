export interface Option<Value> {
  value: Value
  label: string
  disabled?: boolean
  /** For radio buttons: a tooltip, and what a screen reader says for a label that is a symbol. */
  title?: string
  spokenLabel?: string
}

/** Labels by value, or a list where values are numbers (an object would sort them) or one is disabled. */
export type Options<Value extends string | number> =
  Readonly<Record<Value & string, string>> | readonly Option<Value>[]

export function listOptions<Value extends string | number>(
  options: Options<Value>,
): readonly Option<Value>[] {
  if (Array.isArray(options)) return options
  return Object.entries(options).map(([value, label]) => ({ value: value as Value, label: label as string }))
}
