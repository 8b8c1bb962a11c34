import {
  type TimerOverlaySettings,
  TRIGGER_SECONDS,
  timerOverlayDefaults,
} from '#contracts/settings/timer-overlay.ts'
import { Button } from '../../shared/controls/button.tsx'
import { MinutesField } from '../../shared/controls/minutes-field.tsx'
import { Select } from '../../shared/controls/select.tsx'
import { Switch } from '../../shared/controls/toggles.tsx'
import { formEditor } from '../../shared/customize/form-editor.tsx'
import type { EditorProps } from '../../shared/customize/frame.tsx'
import { GiftBoxes } from './gift-boxes.tsx'
import { Hotkeys } from './hotkeys.ts'
import { QuickStart } from './quick-start.tsx'
import { Section, type SectionProps } from './section.tsx'
import { SurpriseTime } from './surprise-time.tsx'
import { Triggers } from './triggers.tsx'

const { Editor: Look } = formEditor(timerOverlayDefaults, [
  {
    title: 'Text',
    controls: [
      { kind: 'font', path: 'font', label: 'Font' },
      { kind: 'slider', path: 'fontSize', label: 'Text size', min: 18, max: 200, unit: 'px' },
      { kind: 'slider', path: 'lineSpacing', label: 'Space between lines', min: -20, max: 40, unit: '%' },
      { kind: 'slider', path: 'letterSpacing', label: 'Space between letters', min: -5, max: 20, unit: 'px' },
      { kind: 'color', path: 'textColor', label: 'Text color' },
    ],
  },
  {
    title: 'Background',
    controls: [
      { kind: 'color', path: 'bgColor', label: 'Background color' },
      {
        kind: 'slider',
        path: 'bgOpacity',
        label: 'How solid the background is',
        min: 0,
        max: 100,
        scale: 100,
        unit: '%',
      },
    ],
  },
])

const seconds = {
  kind: 'number',
  half: true,
  min: -TRIGGER_SECONDS,
  max: TRIGGER_SECONDS,
  step: 0.1,
} as const

const { Editor: TimeFromViewers } = formEditor(timerOverlayDefaults, [
  {
    title: 'Time from viewers',
    hint: 'How many seconds each one adds. Use a minus number to take time away. Use Boost on the Timer card to make all of them bigger.',
    controls: [
      { ...seconds, path: 'deltas.perCoin', label: 'Seconds for each coin' },
      { ...seconds, path: 'deltas.perSubscribe', label: 'Seconds for a subscribe' },
      { ...seconds, path: 'deltas.perFollow', label: 'Seconds for a follow' },
      { ...seconds, path: 'deltas.perShare', label: 'Seconds for a share' },
      { ...seconds, path: 'deltas.perLike', label: 'Seconds for each like' },
      { ...seconds, path: 'deltas.perChat', label: 'Seconds for a chat message' },
    ],
  },
])

function StartAndEnd({ config, change, tryConfetti }: SectionProps & { tryConfetti(): void }) {
  return (
    <Section title="Start and end">
      <MinutesField
        label="Start time (minutes)"
        hint="How long the timer runs when you press Start."
        seconds={config.defaultStartSeconds}
        onChange={defaultStartSeconds => change({ defaultStartSeconds })}
      />
      <Select
        label="When time runs out"
        options={{ Stop: 'Stop at 0:00', Reset: 'Go back to the start time', Hide: 'Hide the timer' }}
        value={config.actionOnExpiry}
        onChange={actionOnExpiry => change({ actionOnExpiry })}
      />
      <Switch
        label="Hide when time is up"
        hint="The timer fades away a few seconds after it hits 0:00."
        value={config.hideAfterExpiry}
        onChange={hideAfterExpiry => change({ hideAfterExpiry })}
      />
      <Switch
        label="Confetti when time is up"
        hint="Confetti pops out of the timer at 0:00. Leave room around the timer in OBS."
        value={config.confettiAtExpiry}
        onChange={confettiAtExpiry => change({ confettiAtExpiry })}
      />
      <Button icon="sparkle" onClick={tryConfetti}>
        Try the confetti
      </Button>
    </Section>
  )
}

export function TimerEditor({ draft, tellPreview }: EditorProps<TimerOverlaySettings>) {
  const section: SectionProps = {
    config: draft.value,
    change(patch) {
      draft.value = { ...draft.value, ...patch }
    },
  }
  return (
    <>
      <QuickStart {...section} />
      <Look draft={draft} />
      <StartAndEnd {...section} tryConfetti={() => tellPreview({ type: 'confetti-preview' })} />
      <TimeFromViewers draft={draft} />
      <GiftBoxes {...section} />
      <SurpriseTime {...section} />
      <Triggers {...section} />
      <Hotkeys draft={draft} />
    </>
  )
}
