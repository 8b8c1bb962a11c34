import type { Signal } from '@preact/signals'
import type { ComponentChildren } from 'preact'
import {
  type AnyControl,
  controlsOf,
  type FormGroup,
  fitSection,
  type Group,
  resetControls,
  withValues,
} from './form.ts'
import { FormControl } from './form-control.tsx'

interface GroupsProps {
  groups: readonly Group<AnyControl>[]
  section: object
  draw(control: AnyControl): ComponentChildren
}

function Groups({ groups, section, draw }: GroupsProps) {
  const isShown = (control: AnyControl) => control.when?.(section) ?? true
  const isEmptied = (group: Group<AnyControl>) =>
    controlsOf(group).length > 0 && !controlsOf(group).some(isShown)
  const shown = groups.filter(group => !isEmptied(group))
  return shown.map(({ title, hint, controls = [], groups: inner = [] }) => (
    <fieldset class="group" key={title}>
      <legend>{title}</legend>
      {hint && <p class="hint">{hint}</p>}
      {controls.filter(isShown).map(control => (
        <div
          class={control.half ? 'half' : undefined}
          data-dimmed={control.dimmed?.(section) || undefined}
          key={control.path}
        >
          {draw(control)}
        </div>
      ))}
      <Groups groups={inner} section={section} draw={draw} />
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
  const all = groups.flatMap(controlsOf)
  return {
    defaults,
    normalize: (stored: Section) => fitSection(stored, defaults, all),
    /** A "Reset" that leaves alone what the form has no control for. */
    resetControls: (draft: Section) => resetControls(draft, defaults, all),
    Editor: ({ draft }: { draft: Signal<Section> }) => (
      <Groups
        groups={groups}
        section={draft.value}
        draw={control => (
          <FormControl
            {...{ control, all, defaults }}
            section={draft.value}
            onChange={values => {
              draft.value = withValues(draft.value, values)
            }}
          />
        )}
      />
    ),
  }
}
