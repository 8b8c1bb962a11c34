/** Rows that stand in the tables of several overlays. */

/** Options that are labelled with their own values, as words: "topLeft" reads "Top left". */
export function plainOptions<const Value extends string>(...values: Value[]): Record<Value, string> {
  const label = (value: string) => {
    const words = value.replace(/(?<=[a-z])[A-Z]/g, letter => ` ${letter.toLowerCase()}`)
    return words.charAt(0).toUpperCase() + words.slice(1)
  }
  return Object.fromEntries(values.map(value => [value, label(value)])) as Record<Value, string>
}

export const theme = {
  kind: 'select',
  path: 'theme',
  label: 'Theme',
  half: true,
  options: plainOptions('crystal', 'neon', 'rose', 'esports'),
} as const

export const position = {
  kind: 'select',
  path: 'position',
  label: 'Position',
  half: true,
  options: plainOptions('topLeft', 'topRight', 'bottomLeft', 'bottomRight', 'center'),
} as const

export const font = (label: string) => ({ kind: 'font', path: 'fontFamily', label, byName: true }) as const

export const effect = <const Path extends string>(path: Path, label: string) =>
  ({ kind: 'switch', path, label, hint: 'Show this effect in preview and runtime.' }) as const

export const color = <const Path extends string>(path: Path, label: string) =>
  ({ kind: 'color', path, label, half: true }) as const

export const pixels = <const Path extends string>(path: Path, label: string, min: number, max: number) =>
  ({ kind: 'slider', path, label, min, max, unit: ' px', half: true }) as const
