import { type TimerOverlaySettings, timerOverlayDefaults } from '#contracts/settings/timer-overlay.ts'
import { Button } from '../../shared/controls/button.tsx'
import { Section, type SectionProps } from './section.tsx'

type Deltas = TimerOverlaySettings['deltas']

const nothing = timerOverlayDefaults.deltas
const KINDS = Object.keys(nothing) as (keyof Deltas)[]

const PRESETS: { name: string; deltas: Deltas }[] = [
  { name: 'Subathon', deltas: { ...nothing, perCoin: 1, perSubscribe: 300, perFollow: 10 } },
  { name: 'Gifts only', deltas: { ...nothing, perCoin: 1 } },
  {
    name: 'Everything',
    deltas: { perCoin: 1, perSubscribe: 300, perFollow: 30, perShare: 10, perLike: 0.1, perChat: 1 },
  },
]

export function QuickStart({ config, change }: SectionProps) {
  const current = PRESETS.find(({ deltas }) => KINDS.every(kind => deltas[kind] === config.deltas[kind]))
  return (
    <Section title="Quick start">
      <div class="row">
        {PRESETS.map(preset => (
          <Button
            key={preset.name}
            kind={preset === current ? 'primary' : 'plain'}
            pressed={preset === current}
            onClick={() => change({ deltas: preset.deltas })}
          >
            {preset.name}
          </Button>
        ))}
      </div>
      <p class="hint" role="status">
        Now using: {current?.name ?? 'your own mix'}
      </p>
    </Section>
  )
}
