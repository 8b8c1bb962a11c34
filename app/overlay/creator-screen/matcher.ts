import { compactText } from '../../contracts/aliases.ts'
import { commandText } from '../../contracts/command-text.ts'
import type { PublicViewer } from '../../contracts/engagement.ts'
import type { CreatorTrigger } from '../../contracts/features/creator.ts'
import { isUnset, readInteger, readNumber } from '../../contracts/settings/values.ts'
import { EVENT_TYPES, sameIdentity, sameName } from '../../contracts/trigger-matcher.ts'
import type { TriggerAudience, TriggerKind } from '../../contracts/trigger-rules.ts'
import { type ScreenEvent, viewerKey } from './screen-event.ts'

/**
 * A Screen reads a design's trigger as the builder stored it, which may be one that the engines would refuse. Unlike
 * them it greets a streak at its first gift, takes commands without a prefix, and knows a viewer by display name too.
 */

type Payload = ScreenEvent['payload']

function isInCoinRange({ coinThreshold, maxCoinThreshold }: CreatorTrigger, coins: number): boolean {
  const lowest = readNumber(coinThreshold) ?? 0
  if (lowest <= 0 || coins < lowest) return false
  if (isUnset(maxCoinThreshold)) return true
  const highest = readInteger(maxCoinThreshold)
  return readInteger(coinThreshold) !== undefined && highest !== undefined && coins <= highest
}

const CONDITIONS: Partial<Record<TriggerKind, (trigger: CreatorTrigger, payload: Payload) => boolean>> = {
  likes: ({ likeThreshold }, { count = 0 }) => count >= Number(likeThreshold || 1),
  chat_command: ({ command = '' }, { message = '' }) => sameName(commandText(command), commandText(message)),
  gift_min: (trigger, { gift, isFinal }) => isFinal !== false && isInCoinRange(trigger, gift?.coins ?? 0),
  gift_specific: ({ specificGiftId = '', specificGift = '' }, { gift }) =>
    sameName(specificGift, compactText(gift?.name)) ||
    [specificGiftId, specificGift].some(wanted => sameIdentity(wanted, compactText(gift?.id))),
  shop: () => false,
}

export function matchesEvent(trigger: CreatorTrigger, event: ScreenEvent): boolean {
  const kind = trigger.event
  if (kind === 'first') return viewerKey(event) !== ''
  if (!kind || event.type !== EVENT_TYPES[kind]) return false
  return CONDITIONS[kind]?.(trigger, event.payload) ?? true
}

type Audience = (viewer: Partial<PublicViewer>, trigger: CreatorTrigger, type: string) => boolean

const AUDIENCES = new Map<TriggerAudience, Audience>([
  ['everyone', () => true],
  ['follower', ({ followRole = 0 }) => followRole >= 1],
  ['sub', ({ isSubscriber }, _trigger, type) => type === 'subscribe' || isSubscriber === true],
  ['mod', ({ isModerator }) => isModerator === true],
  [
    'top',
    ({ topGifterRank = 0 }, { topGifterCount }) =>
      topGifterRank >= 1 && topGifterRank <= Math.max(1, readNumber(topGifterCount) ?? 1),
  ],
  [
    'specific',
    ({ username, displayName, id }, { specificUser = '' }) =>
      [username, displayName, id].some((name = '') => sameIdentity(specificUser, name)),
  ],
])

export function matchesWho(trigger: CreatorTrigger, { type, payload }: ScreenEvent): boolean {
  return AUDIENCES.get(trigger.who || 'everyone')?.(payload.user ?? {}, trigger, type) ?? false
}
