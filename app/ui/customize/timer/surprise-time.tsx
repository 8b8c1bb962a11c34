import { useRef, useState } from 'preact/hooks'
import { GIFT_RULE_SECONDS } from '#contracts/settings/timer-overlay.ts'
import { NumberField } from '../../shared/controls/number-field.tsx'
import { Switch } from '../../shared/controls/toggles.tsx'
import { Section, type SectionProps } from './section.tsx'

const BOUNDS = [
  { bound: 'min', label: 'Fewest seconds', name: 'fewest', order: 'below the most' },
  { bound: 'max', label: 'Most seconds', name: 'most', order: 'above the fewest' },
] as const

export function SurpriseTime({ config, change }: SectionProps) {
  // Typing "15" hands on 1 first. If the 15 is refused, it is not the 1 that should stay.
  const beforeTyping = useRef(config.randomRange)
  const [refused, setRefused] = useState<{ bound: 'min' | 'max'; seconds: number }>()
  const [focused, setFocused] = useState<'min' | 'max'>()

  function setBound(bound: 'min' | 'max', seconds: number): void {
    const range = { ...config.randomRange, [bound]: seconds }
    const isInOrder = range.min < range.max
    if (!isInOrder) setRefused({ bound, seconds })
    else if (refused?.bound === bound) setRefused(undefined)
    change({ randomRange: isInOrder ? range : beforeTyping.current })
  }

  function enter(bound: 'min' | 'max'): void {
    beforeTyping.current = config.randomRange
    setFocused(bound)
    // What stands there now is in order.
    if (refused?.bound === bound) setRefused(undefined)
  }

  return (
    <Section title="Surprise time">
      <Switch
        label="Surprise time"
        hint="Each thing adds a surprise number of seconds from the range below. A minus number takes time away."
        value={config.randomActive}
        onChange={randomActive => change({ randomActive })}
      />
      {BOUNDS.map(({ bound, label, order }) => (
        <div key={bound} class="half" onFocusIn={() => enter(bound)} onFocusOut={() => setFocused(undefined)}>
          <NumberField
            label={label}
            min={-GIFT_RULE_SECONDS}
            max={GIFT_RULE_SECONDS}
            step={0.001}
            error={refused?.bound === bound && focused === bound ? `Must be ${order}.` : undefined}
            value={config.randomRange[bound]}
            onChange={seconds => setBound(bound, seconds)}
          />
        </div>
      ))}
      {/* Whoever goes on to the other field has to see that the first is as it was. */}
      {BOUNDS.filter(({ bound }) => refused?.bound === bound && focused !== bound).map(
        ({ bound, name, order }) => (
          <p key={bound} class="field-error" role="status">
            The {name} is still {config.randomRange[bound]}: {refused?.seconds} was not {order}.
          </p>
        ),
      )}
    </Section>
  )
}
