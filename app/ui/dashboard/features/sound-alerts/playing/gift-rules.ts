import type { GiftPayload } from '#contracts/engagement.ts'
import type { SoundAlertRule } from '#contracts/settings/sound-alerts.ts'
import { isGift } from './names.ts'

/** Nothing lies in a range at 0: a gift without a known price is not a cheap one. */
export const isWithin = (value: number, min: number | null, max: number | null): boolean =>
  value > 0 && value >= (min ?? 0) && value <= (max ?? Number.POSITIVE_INFINITY)

/** Of the coin ranges that hold the gift, those that begin highest, and of those the narrowest. */
function topBand(rules: readonly SoundAlertRule[], { gift, value }: GiftPayload): SoundAlertRule[] {
  const bands = rules.flatMap(rule => {
    if (rule.trigger.kind !== 'any_gift') return []
    const { coinsMin, coinsMax, valueMode } = rule.trigger
    if (!isWithin(valueMode === 'total' ? value : gift.coins, coinsMin, coinsMax)) return []
    return { rule, floor: coinsMin, ceiling: coinsMax ?? Number.POSITIVE_INFINITY }
  })
  const floor = Math.max(...bands.map(band => band.floor))
  const highest = bands.filter(band => band.floor === floor)
  const ceiling = Math.min(...highest.map(band => band.ceiling))
  return highest.filter(band => band.ceiling === ceiling).map(band => band.rule)
}

function signature({ trigger, sound }: SoundAlertRule): string {
  const gift = trigger.kind === 'gift' && [trigger.giftId, trigger.giftName]
  const valueMode = trigger.kind === 'any_gift' && trigger.valueMode
  return JSON.stringify([gift, valueMode, sound.soundId, sound.volume])
}

/**
 * A gift plays one rule: one that names it, else one of the top band. Among equals chance decides, and a mere copy
 * of a rule doesn't raise its odds.
 */
export function pickGiftRule(
  rules: readonly SoundAlertRule[],
  payload: GiftPayload,
  random: () => number,
): SoundAlertRule | undefined {
  const named = rules.filter(
    ({ trigger }) => trigger.kind === 'gift' && isGift(payload.gift, trigger.giftId, trigger.giftName),
  )
  const pool = [...Map.groupBy(named.length > 0 ? named : topBand(rules, payload), signature).values()]
  return pool[Math.floor(random() * pool.length)]?.[0]
}
