import type { SoundAlertFields, SoundAlertTrigger } from '#contracts/settings/sound-alert-trigger.ts'
import type { SoundAlertRule } from '#contracts/settings/sound-alerts.ts'
import { isAvailable, kindInfo } from './kinds.ts'

export const giftTitle = ({ giftName, giftId }: SoundAlertFields['gift']): string | null =>
  giftName || (giftId && `Gift #${giftId}`)

function rangeSummary(min: number | null, max: number | null): string | null {
  if (min) return max ? `${min}–${max}` : `${min}+`
  return max ? `up to ${max}` : null
}

function formatSeconds(seconds: number): string {
  if (seconds >= 3600) return `${Math.round(seconds / 360) / 10} h`
  return seconds >= 60 ? `${Math.round(seconds / 6) / 10} min` : `${seconds} s`
}

/** Among many alerts for a gift each, only the gift tells one from the next. */
export function titleOf(trigger: SoundAlertTrigger): string {
  return (trigger.kind === 'gift' && giftTitle(trigger)) || kindInfo(trigger.kind).label
}

function triggerSummary(trigger: SoundAlertTrigger): string {
  switch (trigger.kind) {
    case 'gift':
      return kindInfo(trigger.kind).label
    case 'any_gift': {
      const { coinsMin, coinsMax, valueMode } = trigger
      const range = coinsMax ? `${coinsMin}–${coinsMax}` : `${coinsMin}+`
      return `${range} coins ${valueMode === 'total' ? 'for the whole combo' : 'per gift'}`
    }
    case 'like':
      return trigger.likeMode === 'milestone'
        ? `Every ${trigger.likeThreshold} likes`
        : `A burst of ${trigger.likeThreshold}+ likes`
  }
  if ('minLevel' in trigger) {
    const range = rangeSummary(trigger.minLevel, trigger.maxLevel)
    return range ? `Level ${range}` : 'Any level'
  }
  if ('diamondsMin' in trigger && isAvailable(trigger.kind)) {
    const range = rangeSummary(trigger.diamondsMin, trigger.diamondsMax)
    return range ? `${range} diamonds` : 'Any size'
  }
  return kindInfo(trigger.kind).hint
}

export function summarize({ trigger, limits }: SoundAlertRule): string {
  const handles = 'usernames' in trigger ? trigger.usernames.map(handle => `@${handle}`) : []
  const parts = [
    triggerSummary(trigger),
    handles.length > 0 && `only ${handles.join(', ')}`,
    limits.viewerCooldownSec > 0 && `${formatSeconds(limits.viewerCooldownSec)} per viewer`,
    limits.globalCooldownSec > 0 && `${formatSeconds(limits.globalCooldownSec)} for everyone`,
    limits.comboMode === 'each' && 'every gift in a combo',
  ]
  return parts.filter(Boolean).join(' · ')
}
