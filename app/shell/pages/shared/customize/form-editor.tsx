import type { Signal } from '@preact/signals'
import { type AnyControl, type FormGroup, fitSection, type Group, valueAt, withSetting } from './form.ts'
import { FormControl } from './form-control.tsx'

interface GroupsProps {
  groups: readonly Group<AnyControl>[]
  section: object
  onChange(control: AnyControl, value: unknown): void
}

function Groups({ groups, section, onChange }: GroupsProps) {
  return groups.map(({ title, controls = [], groups: inner = [] }) => (
    <fieldset class="group" key={title}>
      <legend>{title}</legend>
      {controls
        .filter(control => control.when?.(section) ?? true)
        .map(control => (
          <div class={control.half ? 'half' : undefined} key={control.path}>
            <FormControl
              control={control}
              value={valueAt(section, control.path)}
              onChange={value => onChange(control, value)}
            />
          </div>
        ))}
      <Groups groups={inner} section={section} onChange={onChange} />
    </fieldset>
  ))
}

/** The editor that a table describes. Spread it into `openCustomize`, or put its `Editor` inside one of your own. */
export function formEditor<Section extends object>(
  defaults: Section,
  form: readonly FormGroup<NoInfer<Section>>[],
) {
  // The compiler has held each row against the section; from here on a path is just text.
  const groups = form as readonly Group<unknown>[] as readonly Group<AnyControl>[]
  return {
    defaults,
    normalize: (stored: Section) => fitSection(stored, defaults, groups),
    Editor: ({ draft }: { draft: Signal<Section> }) => (
      <Groups
        groups={groups}
        section={draft.value}
        onChange={(control, value) => {
          draft.value = withSetting(draft.value, defaults, control, value)
        }}
      />
    ),
  }
}
