import type { TimerOverlaySettings } from '#contracts/settings/timer-overlay.ts'
import { Button } from '../../../shared/controls/button.tsx'
import { Select } from '../../../shared/controls/select.tsx'
import { useStored } from '../../frame/saving/use-stored.ts'
import { signedSeconds } from './wording.ts'

const FACTORS = [1.5, 2, 3, 5]

function useTimerSetting<Key extends keyof TimerOverlaySettings>(
  key: Key,
  saved: (value: TimerOverlaySettings[Key]) => string,
) {
  return useStored({
    read: settings => settings.timerOverlay[key],
    patch: value => ({ timerOverlay: { [key]: value } }),
    saved,
    failed: 'Could not save timer setting',
  })
}

const asToggle = ({ value, onChange, disabled }: ReturnType<typeof useStored<boolean>>) =>
  ({ kind: value ? 'primary' : 'plain', pressed: value, disabled, onClick: () => onChange(!value) }) as const

/** What makes the viewers' time bigger, or a surprise. */
export function Boosts({ range: { min, max } }: { range: TimerOverlaySettings['randomRange'] }) {
  const factor = useTimerSetting('multiplierValue', value => `Boost set to x${value}`)
  const boost = useTimerSetting('multiplierEnabled', isOn =>
    isOn ? `Boost on - viewers add x${factor.value} time` : 'Boost off',
  )
  const surprise = useTimerSetting('randomActive', isOn =>
    isOn
      ? `Surprise time on - each thing adds between ${signedSeconds(min)} and ${signedSeconds(max)}`
      : 'Surprise time off',
  )
  const options = [...new Set([...FACTORS, factor.value])].map(value => ({ value, label: `x${value}` }))

  return (
    <div class="boosts">
      <Button title="Makes all the time viewers add bigger" {...asToggle(boost)}>
        Boost
      </Button>
      <Select label="Boost factor" hideLabel options={options} {...factor} />
      <Button title="Each thing adds a surprise number of seconds from your range" {...asToggle(surprise)}>
        Surprise time
      </Button>
    </div>
  )
}
