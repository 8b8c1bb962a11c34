import { resolveFont } from '../../../../contracts/fonts.ts'

/** The form of a customize window, as a table: what stands where, and which setting it edits. */

/** Every setting of a section with its type and the way to it, such as `roles.normal.textColor`. */
type SettingOf<Section, Way extends string = ''> = {
  [Key in keyof Section & string]-?: NonNullable<Section[Key]> extends readonly unknown[]
    ? never
    : NonNullable<Section[Key]> extends object
      ? SettingOf<NonNullable<Section[Key]>, `${Way}${Key}.`>
      : { path: `${Way}${Key}`; value: NonNullable<Section[Key]> }
}[keyof Section & string]

interface SliderKind {
  kind: 'slider'
  min: number
  max: number
  unit?: string
  /** The slider shows the setting times this. */
  scale?: number
}

interface SelectKind<Value extends string> {
  kind: 'select'
  /** The label of each value on offer. */
  options: { [Option in Value]?: string }
}

/** The controls that can edit a value of this type. */
type KindFor<Value> = [Value] extends [boolean]
  ? { kind: 'switch' }
  : [Value] extends [number]
    ? SliderKind
    : [Value] extends [string]
      ? SelectKind<Value> | (string extends Value ? { kind: 'color' } | { kind: 'font' } : never)
      : never

type ControlFor<Setting> = Setting extends { path: infer Path; value: infer Value }
  ? { path: Path } & KindFor<Value>
  : never

interface Placing<Section> {
  label: string
  hint?: string
  /** Takes half the width of the form and stands beside its neighbour. */
  half?: true
  /** A control that is not shown keeps its value. */
  when?(section: Section): boolean
}

export type Control<Section> = Placing<Section> & ControlFor<SettingOf<Section>>

/** A control of whatever section, for the code that reads the table. */
export type AnyControl = Placing<object> & { path: string } & (
    | KindFor<boolean>
    | KindFor<number>
    | KindFor<string>
  )

export interface Group<Row> {
  title: string
  controls?: readonly Row[]
  groups?: readonly Group<Row>[]
}

export type FormGroup<Section> = Group<Control<Section>>

type Branch = Record<string, unknown>

/** Undefined where a settings file has nothing on the way. */
export function valueAt(section: object, path: string): unknown {
  return path.split('.').reduce<unknown>((value, key) => (value as Branch | null)?.[key], section)
}

/** A copy with one value changed; what lies beside it stays the same object. */
function withValue<Section extends object>(section: Section, path: string, value: unknown): Section {
  const [key, ...rest] = path.split('.') as [string, ...string[]]
  const branch = (section as Branch)[key] as object | null
  return { ...section, [key]: rest.length ? withValue(branch ?? {}, rest.join('.'), value) : value }
}

const isColor = (text: string) => /^#[0-9a-f]{6}$/i.test(text)

/** The nearest value that the control can hold. */
function nearestValue(control: AnyControl, value: unknown, fallback: unknown): unknown {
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
  control: AnyControl,
  value: unknown,
): Section {
  return withValue(section, control.path, nearestValue(control, value, valueAt(defaults, control.path)))
}

function controlsOf({ controls = [], groups = [] }: Group<AnyControl>): AnyControl[] {
  return [...controls, ...groups.flatMap(controlsOf)]
}

/** The section as the form shows it. */
export function fitSection<Section extends object>(
  section: Section,
  defaults: Section,
  form: readonly Group<AnyControl>[],
): Section {
  return form
    .flatMap(controlsOf)
    .reduce(
      (fitted, control) => withSetting(fitted, defaults, control, valueAt(section, control.path)),
      section,
    )
}
