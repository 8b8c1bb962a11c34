import { SOCIALS_RANGES } from '#contracts/settings/socials-overlay.ts'
import { OPTION_NAMES } from '#contracts/socials/look.ts'
import { NumberField } from '../../../shared/controls/number-field.tsx'
import { Segmented } from '../../../shared/controls/segmented.tsx'
import { edit, edited, shownCount } from './editing.ts'
import { screenTime } from './screen-time.ts'

const TIMES = [
  ['waitMinutes', 'Wait between pops (min)'],
  ['holdSeconds', 'Show each account (sec)'],
  ['startDelaySeconds', 'First pop after (sec)'],
] as const

export function Timing() {
  const { presence } = edited.value
  const { line, sub, blocks } = screenTime(edited.value, shownCount.value)
  return (
    <div class="socials-part stack">
      <h3>When it shows</h3>
      <Segmented
        label="When it shows"
        hideLabel
        options={OPTION_NAMES.modes}
        value={presence.mode}
        onChange={mode => edit({ presence: { ...presence, mode } })}
      />
      <div class="columns">
        {TIMES.map(([key, label]) => {
          const [min, max] = SOCIALS_RANGES[key]
          return (
            <NumberField
              key={key}
              {...{ label, min, max }}
              whenEmpty={min}
              disabled={presence.mode === 'always' && key !== 'holdSeconds'}
              value={presence[key]}
              onChange={value => edit({ presence: { ...presence, [key]: value } }, { immediate: false })}
            />
          )
        })}
      </div>
      <div id="socials-cost">
        <b>{line}</b>
        <p class="soft">{sub}</p>
        {blocks.length > 0 && (
          <div id="socials-bar">
            {blocks.map(({ left, width }, index) => (
              <i key={index} style={{ left: `${left}%`, width: `${width}%` }} />
            ))}
          </div>
        )}
      </div>
    </div>
  )
}
