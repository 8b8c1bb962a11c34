import { type FontId, resolveFont } from '#contracts/fonts.ts'
import { clamp } from '#contracts/readers.ts'
import type { Preset } from '../controls/preset-field.tsx'
import type { ShortcutNote } from '../controls/shortcut-field.tsx'

/** The form of a customize window, as a table: what stands where, and which setting it edits. */

/** Every setting of a section with its type and the way to it, such as `roles.normal.textColor`. */
type SettingOf<Section, Way extends string = ''> = {
  [Key in keyof Section & string]-?: NonNullable<Section[Key]> extends readonly unknown[]
    ? never
    : NonNullable<Section[Key]> extends object
      ? SettingOf<NonNullable<Section[Key]>, `${Way}${Key}.`>
      : { path: `${Way}${Key}`; value: NonNullable<Section[Key]> }
}[keyof Section & string]

type TextPath<Setting> = Setting extends { path: infer Path; value: string } ? Path : never

type NumberKind = { min: number; step?: number; unit?: string } & (
  | { kind: 'number'; max?: number }
  /** The slider shows the setting times `scale`. */
  | { kind: 'slider'; max: number; scale?: number }
)

/** `options` has the label, or the label and picture, of each value on offer. */
type ChoiceKind<Value extends string> =
  | { kind: 'select'; options: { [Option in Value]?: string } }
  | { kind: 'segmented'; options: { [Option in Value]?: string } }
  /** A switch for each value, described by the row's label. With all of them off, the setting is `none`. */
  | { kind: 'modes'; options: { [Option in Value]?: string }; none: Value }
  /** `aliases` are older names of a preset. */
  | { kind: 'presets'; options: { [Option in Value]?: Preset }; aliases?: { [Option in Value]?: Value } }

type TextKind<Path> =
  | { kind: 'text'; maxLength?: number; placeholder?: string }
  | { kind: 'color' }
  /** Stores the font's id, or its name. */
  | { kind: 'font'; byName?: true }
  /** No two of a form take the same keys. `note` may read signals. */
  | { kind: 'shortcut'; note?(shortcut: string): ShortcutNote | undefined; removeLabel?: string }
  /** `path` leads to the gift's id. */
  | { kind: 'gift'; namePath: Path; imagePath: Path }

type FontKind<Value> = FontId extends Value ? { kind: 'font' } : never

/** The controls that can edit a value of this type. */
type KindFor<Value, Path = string> = [Value] extends [boolean]
  ? { kind: 'switch' }
  : [Value] extends [number]
    ? NumberKind
    : [Value] extends [string]
      ? ChoiceKind<Value> | (string extends Value ? TextKind<Path> : FontKind<Value>)
      : never

type ControlFor<Setting, All = Setting> = Setting extends { path: infer Path; value: infer Value }
  ? { path: Path } & KindFor<Value, TextPath<All>>
  : never

interface Placing<Section> {
  label: string
  hideLabel?: true
  hint?: string
  /** Takes half the width of the form and stands beside its neighbour. */
  half?: true
  /** A control that is not shown keeps its value. */
  when?(section: Section): boolean
  /** Has no effect as things stand, but can still be edited. */
  dimmed?(section: Section): boolean
  /** Has no effect as things stand, and can't be edited. */
  disabled?(section: Section): boolean
  /** The streamer's own, such as a goal's title: neither `resetControls` nor emptying its box brings a default. */
  hasNoDefault?: true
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
  hint?: string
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

export function withValues<Section extends object>(section: Section, values: Branch): Section {
  return Object.entries(values).reduce((changed, [path, value]) => withValue(changed, path, value), section)
}

const isColor = (text: string) => /^#[0-9a-f]{6}$/i.test(text)

/** Rounded twice, or three steps of 0.1 would make 0.30000000000000004. */
export function onStep(value: number, step = 1): number {
  return Number((Math.round(value / step) * step).toFixed(6)) || 0
}

/** The nearest value that the control can hold. */
function nearestValue(control: AnyControl, value: unknown, fallback: unknown): unknown {
  switch (control.kind) {
    case 'slider': {
      const { min, max, step, scale = 1 } = control
      return Math.min(max, Math.max(min, onStep(Number(value) * scale, step))) / scale
    }
    case 'number':
      return clamp(value ?? fallback, control.min, control.max ?? Number.MAX_SAFE_INTEGER, Number(fallback))
    case 'select':
    case 'segmented':
      return Object.hasOwn(control.options, String(value)) ? value : fallback
    case 'presets':
      return Object.hasOwn(control.options, String(value))
        ? value
        : (control.aliases?.[String(value)] ?? fallback)
    case 'modes':
      return Object.hasOwn(control.options, String(value)) ? value : control.none
    case 'color':
      return isColor(String(value)) ? value : fallback
    case 'switch':
      return (value ?? fallback) !== false
    case 'font':
      return resolveFont(value)[control.byName ? 'name' : 'id']
    case 'text':
    case 'shortcut':
    case 'gift':
      return value ?? fallback
  }
}

export function controlsOf({ controls = [], groups = [] }: Group<AnyControl>): AnyControl[] {
  return [...controls, ...groups.flatMap(controlsOf)]
}

/** The section with nothing in it that its form can't show. */
export function fitSection<Section extends object>(
  section: Section,
  defaults: Section,
  controls: readonly AnyControl[],
): Section {
  const nearest = (control: AnyControl) =>
    nearestValue(control, valueAt(section, control.path), valueAt(defaults, control.path))
  return withValues(section, Object.fromEntries(controls.map(control => [control.path, nearest(control)])))
}

export function resetControls<Section extends object>(
  section: Section,
  defaults: Section,
  controls: readonly AnyControl[],
): Section {
  const paths = controls
    .filter(control => !control.hasNoDefault)
    .flatMap(control =>
      control.kind === 'gift' ? [control.path, control.namePath, control.imagePath] : control.path,
    )
  return withValues(section, Object.fromEntries(paths.map(path => [path, valueAt(defaults, path)])))
}
