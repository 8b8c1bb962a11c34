import type { CreatorTrigger } from '#contracts/features/creator.ts'
import { isUnset, readNumber } from '#contracts/readers.ts'
import {
  LIKES_AT_ONCE_HINT,
  MOST_LIKES_AT_ONCE,
  type TriggerKind,
  withoutAtSign,
} from '#contracts/trigger-rules.ts'

export const DEFAULT_TRIGGER: CreatorTrigger = {
  event: 'follows',
  who: 'everyone',
  specificUser: '',
  command: '!command',
  coinThreshold: 100,
  specificGift: 'Rose',
  specificGiftId: '',
  likeThreshold: MOST_LIKES_AT_ONCE,
  cooldownSeconds: 10,
  queueLimit: 25,
}

export interface TriggerProps {
  trigger: CreatorTrigger
  /** Gets the whole new trigger. */
  onChange(trigger: CreatorTrigger): void
}

/** What an event can't do without. */
const NEEDS: Partial<Record<TriggerKind, (trigger: CreatorTrigger) => Partial<CreatorTrigger>>> = {
  chat_command: ({ command }) => ({ command: command || '!command' }),
  gift_specific: ({ specificGift, specificGiftId }) => ({
    specificGift: specificGift || 'Rose',
    specificGiftId: specificGiftId || '',
  }),
  gift_min: ({ coinThreshold, maxCoinThreshold }) => ({
    coinThreshold: Number(coinThreshold) || 100,
    maxCoinThreshold: maxCoinThreshold ?? null,
  }),
  // Every trigger has a number, whatever its event, and in older ones nobody has chosen it.
  likes: ({ likeThreshold }) => ({
    likeThreshold: Math.min(Number(likeThreshold) || MOST_LIKES_AT_ONCE, MOST_LIKES_AT_ONCE),
  }),
}

/** The settings of other events stay, but for the coin maximum, which the server judges whatever the event. */
export function triggerForEvent(trigger: CreatorTrigger, event: TriggerKind): CreatorTrigger {
  return { ...trigger, event, maxCoinThreshold: null, ...NEEDS[event]?.(trigger) }
}

function readCoins(value: unknown): number | undefined {
  const coins = readNumber(value) ?? 0
  return typeof value !== 'boolean' && Number.isSafeInteger(coins) && coins >= 1 ? coins : undefined
}

/** Empty when nothing is wrong. */
export function giftCoinRangeError({ event, coinThreshold, maxCoinThreshold }: CreatorTrigger): string {
  if (event !== 'gift_min') return ''
  const min = readCoins(coinThreshold)
  if (!min) return 'Minimum coins must be a positive whole number.'
  if (isUnset(maxCoinThreshold)) return ''
  const max = readCoins(maxCoinThreshold)
  if (!max) return 'Maximum coins must be a positive whole number or left empty.'
  return max < min ? 'Maximum coins must be at least the minimum.' : ''
}

/** Why no live event sets this off, for which a save need not wait; empty when one can. */
export function triggerWarning({ event, likeThreshold }: CreatorTrigger): string {
  if (event === 'shop') return 'Nothing sets this off yet: TikTok tells Zintra of no purchases.'
  return event === 'likes' && Number(likeThreshold) > MOST_LIKES_AT_ONCE
    ? `Nothing sets this off: ${LIKES_AT_ONCE_HINT}`
    : ''
}

/** What is missing in a trigger, so that it can't be saved; empty when nothing is. */
export function designTriggerError(trigger: CreatorTrigger): string {
  const { event, command, who, specificUser } = trigger
  if (event === 'chat_command' && !command?.trim()) return 'Type the command that plays this overlay.'
  if (who === 'specific' && !withoutAtSign(specificUser))
    return 'Type the username that can trigger this overlay.'
  return giftCoinRangeError(trigger)
}
