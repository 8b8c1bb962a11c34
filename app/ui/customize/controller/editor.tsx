import './editor.css'
import type { ComponentChildren } from 'preact'
import { getCustomizerThemeGroups } from '#contracts/controller/customization.ts'
import type { ColorwayName, ControllerType } from '#contracts/settings/controller-overlay.ts'
import { ControllerBasePicker } from '../../shared/controller-base-picker.tsx'
import { Segmented } from '../../shared/controls/segmented.tsx'
import { Select } from '../../shared/controls/select.tsx'
import { Slider } from '../../shared/controls/slider.tsx'
import { Switch } from '../../shared/controls/toggles.tsx'
import type { EditorProps } from '../../shared/customize/frame.tsx'
import { ColorSliders, PERCENT } from './color-sliders.tsx'
import { ColorwayStrip } from './colorway-strip.tsx'
import { complete, type Draft, withColorway } from './draft.ts'
import { FinishCard } from './finish-card.tsx'

const IDLE_CHOICES = [
  { value: 'off', label: 'Off' },
  { value: '5', label: 'After 5 seconds' },
  { value: '10', label: 'After 10 seconds' },
  { value: '30', label: 'After 30 seconds' },
] as const

const Group = ({ title, children }: { title: string; children: ComponentChildren }) => (
  <fieldset class="group controller-group">
    <legend>{title}</legend>
    {children}
  </fieldset>
)

export function Editor({ draft }: EditorProps<Draft>) {
  const { controllerType, activeColorway, themeGroups, pressFeedback, finish, showLabel, idleFade } =
    draft.value

  function edit(change: Partial<Draft>): void {
    draft.value = complete({ ...draft.value, ...change })
  }

  function showSlot(type: ControllerType, name: ColorwayName): void {
    // Loading the slot that is shown would drop its edits.
    if (type !== controllerType || name !== activeColorway)
      draft.value = withColorway(draft.value, type, name)
  }

  return (
    <>
      <Group title="Controller Base">
        <ControllerBasePicker value={controllerType} onChange={type => showSlot(type, activeColorway)} />
      </Group>
      <Group title="Colorway">
        <ColorwayStrip value={activeColorway} onChange={name => showSlot(controllerType, name)} />
      </Group>
      <Group title="Controller Finish">
        {getCustomizerThemeGroups(controllerType).map(group => (
          <FinishCard
            key={group.id}
            group={group}
            color={themeGroups[group.id]}
            onChange={change =>
              edit({ themeGroups: { ...themeGroups, [group.id]: { ...themeGroups[group.id], ...change } } })
            }
          />
        ))}
      </Group>
      <Group title="Press Feedback">
        <ColorSliders
          owner="Press Feedback"
          color={pressFeedback}
          onChange={change => edit({ pressFeedback: { ...pressFeedback, ...change } })}
        />
        <Slider
          label="Strength"
          hint="Color and visual strength while an input is pressed. Analog triggers scale with pressure."
          {...PERCENT}
          value={pressFeedback.strength}
          onChange={strength => edit({ pressFeedback: { ...pressFeedback, strength } })}
        />
      </Group>
      <Group title="Shading">
        <Segmented
          label="Shading"
          hideLabel
          options={{ none: 'None', fade: 'Fade', dusk: 'Dusk', sheen: 'Sheen' }}
          value={finish.id}
          onChange={id => edit({ finish: { ...finish, id } })}
        />
      </Group>
      <Group title="Options">
        <Switch
          label="Show Controller Label"
          hint="Displays detected name below the overlay"
          value={showLabel}
          onChange={showLabel => edit({ showLabel })}
        />
        <Select
          label="Idle Auto-Dim"
          options={IDLE_CHOICES}
          value={idleFade}
          onChange={idleFade => edit({ idleFade })}
        />
      </Group>
    </>
  )
}
