import { resolveFont } from '../../../../contracts/fonts.ts'

/** The form of a customize window, as a table: what stands where, and which setting it edits. */

/** The way to a setting inside its section, such as `roles.normal.textColor`. */
type Path = string

interface ControlBase {
  label: string
  path: Path
  /** Takes half the width of the form and stands beside its neighbour. */
  half?: true
}

export type Control = ControlBase &
  (
    | { kind: 'select'; options: Record<string, string> }
    /** The slider shows the setting times `scale`. */
    | { kind: 'slider'; min: number; max: number; unit?: string; scale?: number }
    | { kind: 'switch'; hint: string }
    /** `when`: shown only while another setting has this value. */
    | { kind: 'color'; when?: { path: Path; is: string } }
    | { kind: 'font' }
  )

export interface FormGroup {
  title: string
  controls?: Control[]
  groups?: FormGroup[]
}

type Branch = Record<string, unknown>

/** Undefined where a settings file has nothing on the way. */
export function valueAt(section: object, path: Path): unknown {
  return path.split('.').reduce<unknown>((value, key) => (value as Branch | null)?.[key], section)
}

/** A copy with one value changed; what lies beside it stays the same object. */
function withValue<Section extends object>(section: Section, path: Path, value: unknown): Section {
  const [key, ...rest] = path.split('.') as [string, ...string[]]
  const branch = (section as Branch)[key] as object | null
  return { ...section, [key]: rest.length ? withValue(branch ?? {}, rest.join('.'), value) : value }
}

export const isColor = (text: string) => /^#[0-9a-f]{6}$/i.test(text)

/** The nearest value that the control can hold. */
function nearestValue(control: Control, value: unknown, fallback: unknown): unknown {
  switch (control.kind) {
    case 'slider': {
      const { min, max, scale = 1 } = control
      return Math.min(max, Math.max(min, Math.round(Number(value) * scale) || 0)) / scale
    }
    case 'select':
      return Object.hasOwn(control.options, String(value)) ? value : fallback
    case 'color':
      return isColor(String(value)) ? value : fallback
    case 'switch':
      return (value ?? fallback) !== false
    case 'font':
      return resolveFont(value).id
  }
}

/** Whatever was stored or typed, a section only ever holds what its form can show. */
export function withSetting<Section extends object>(
  section: Section,
  defaults: Section,
  control: Control,
  value: unknown,
): Section {
  return withValue(section, control.path, nearestValue(control, value, valueAt(defaults, control.path)))
}

function controlsOf({ controls = [], groups = [] }: FormGroup): Control[] {
  return [...controls, ...groups.flatMap(controlsOf)]
}

/** The section as the form shows it. */
export function fitSection<Section extends object>(
  section: Section,
  defaults: Section,
  form: readonly FormGroup[],
): Section {
  return form
    .flatMap(controlsOf)
    .reduce(
      (fitted, control) => withSetting(fitted, defaults, control, valueAt(section, control.path)),
      section,
    )
}
