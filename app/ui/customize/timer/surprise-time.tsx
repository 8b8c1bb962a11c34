import { useRef, useState } from 'preact/hooks'
import { GIFT_RULE_SECONDS } from '#contracts/settings/timer-overlay.ts'
import { NumberField } from '../../shared/controls/number-field.tsx'
import { Switch } from '../../shared/controls/toggles.tsx'
import { Section, type SectionProps } from './section.tsx'

const BOUNDS = [
  { bound: 'min', label: 'Fewest seconds', problem: 'Must be below the most.' },
  { bound: 'max', label: 'Most seconds', problem: 'Must be above the fewest.' },
] as const

export function SurpriseTime({ config, change }: SectionProps) {
  // Typing "15" hands on 1 first. If the 15 is refused, it is not the 1 that should stay.
  const beforeTyping = useRef(config.randomRange)
  const [refused, setRefused] = useState<'min' | 'max'>()

  function setBound(bound: 'min' | 'max', seconds: number): void {
    const range = { ...config.randomRange, [bound]: seconds }
    const isInOrder = range.min < range.max
    setRefused(isInOrder ? undefined : bound)
    change({ randomRange: isInOrder ? range : beforeTyping.current })
  }

  function remember(): void {
    beforeTyping.current = config.randomRange
  }

  return (
    <Section title="Surprise time">
      <Switch
        label="Surprise time"
        hint="Each thing adds a surprise number of seconds from the range below. A minus number takes time away."
        value={config.randomActive}
        onChange={randomActive => change({ randomActive })}
      />
      {BOUNDS.map(({ bound, label, problem }) => (
        <div key={bound} class="half" onFocusIn={remember} onFocusOut={() => setRefused(undefined)}>
          <NumberField
            label={label}
            min={-GIFT_RULE_SECONDS}
            max={GIFT_RULE_SECONDS}
            step={0.001}
            error={refused === bound ? problem : undefined}
            value={config.randomRange[bound]}
            onChange={seconds => setBound(bound, seconds)}
          />
        </div>
      ))}
    </Section>
  )
}
