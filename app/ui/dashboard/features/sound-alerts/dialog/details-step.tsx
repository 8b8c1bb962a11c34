import { LIKES_AT_ONCE_HINT, MOST_LIKES_AT_ONCE } from '#contracts/trigger-rules.ts'
import { Select } from '../../../../shared/controls/select.tsx'
import { TextField } from '../../../../shared/controls/text-field.tsx'
import type { StepProps } from './form.ts'
import { GiftStep } from './gift-step.tsx'

const VALUE_MODES = { unit: "Each gift's price", total: 'The whole combo' }
const LIKE_MODES = { milestone: 'Every N likes (running total)', burst: 'A burst of N+ likes at once' }

export function DetailsStep({ rule: { trigger }, change, text }: StepProps) {
  const range = (minLabel: string, minEmpty: string, maxLabel: string, maxEmpty: string) => (
    <div class="columns">
      <TextField label={minLabel} placeholder={minEmpty} {...text('min')} />
      <TextField label={maxLabel} placeholder={maxEmpty} {...text('max')} />
    </div>
  )
  switch (trigger.kind) {
    case 'gift':
      return <GiftStep gift={trigger} onChange={gift => change({ trigger: { ...trigger, ...gift } })} />
    case 'any_gift':
      return (
        <>
          {range('Minimum coins', '0', 'Maximum coins (optional)', 'No limit')}
          <Select
            label="Count coins by"
            hint="Each gift: 100 one-coin gifts never count as a 100-coin gift."
            options={VALUE_MODES}
            value={trigger.valueMode}
            onChange={valueMode => change({ trigger: { ...trigger, valueMode } })}
          />
        </>
      )
    case 'like':
      return (
        <>
          <Select
            label="Play on"
            options={LIKE_MODES}
            value={trigger.likeMode}
            onChange={likeMode => change({ trigger: { ...trigger, likeMode } })}
          />
          <TextField
            label="Amount"
            hint={trigger.likeMode === 'burst' ? LIKES_AT_ONCE_HINT : undefined}
            placeholder={String(MOST_LIKES_AT_ONCE)}
            {...text('min')}
          />
        </>
      )
    default:
      if ('diamondsMin' in trigger) {
        return range('Minimum diamonds (optional)', 'Any', 'Maximum diamonds (optional)', 'No limit')
      }
      return range('Minimum level (optional)', 'Any', 'Maximum level (optional)', 'Any')
  }
}
