/** The form of a customize window, as a table: what stands where, and which setting it edits. */

/** The way to a setting inside its section, such as `roles.normal.textColor`. */
type Path = string

export type Control =
  | { kind: 'select'; label: string; path: Path; options: Record<string, string> }
  /** The slider shows the setting times `scale`. */
  | { kind: 'slider'; label: string; path: Path; min: number; max: number; unit?: string; scale?: number }
  | { kind: 'switch'; label: string; hint: string; path: Path }
  | { kind: 'color'; label: string; path: Path; when?: (section: object) => boolean }
  | { kind: 'font'; label: string; path: Path }

export interface FormGroup {
  title: string
  controls: Control[]
  /** Drawn as a box inside the group before it. */
  nested?: true
}

type Branch = Record<string, unknown>

export function valueAt(section: object, path: Path): unknown {
  return path.split('.').reduce<unknown>((value, key) => (value as Branch | undefined)?.[key], section)
}

/** A copy of the section with one value changed; what lies beside it stays the same object. */
export function withValue<Section extends object>(section: Section, path: Path, value: unknown): Section {
  const [key, ...rest] = path.split('.') as [string, ...string[]]
  const branch = section as Branch
  const changed = rest.length ? withValue((branch[key] ?? {}) as object, rest.join('.'), value) : value
  return { ...branch, [key]: changed } as Section
}

/** Stored settings may lack what a newer release added, at any depth. */
export function overDefaults<Section extends object>(defaults: Section, stored: object): Section {
  const merged: Branch = { ...(defaults as Branch) }
  for (const [key, value] of Object.entries(stored)) {
    const fallback = merged[key]
    const isBranch = [fallback, value].every(
      side => typeof side === 'object' && side !== null && !Array.isArray(side),
    )
    merged[key] = isBranch ? overDefaults(fallback as object, value as object) : value
  }
  return merged as Section
}
