import { compactText } from '#contracts/aliases.ts'
import type { GiftInfo, PublicViewer } from '#contracts/engagement.ts'
import { type InteractionFired, keyLabel, triggerLabel } from '#contracts/features/interactions.ts'
import {
  normalizeStreamInteraction,
  type StreamInteraction,
} from '#contracts/settings/stream-interactions.ts'
import type { TriggerKind, TriggerRule } from '#contracts/trigger-rules.ts'

/** What set an interaction off, as far as pages are told. */
export interface Cause {
  user?: Pick<PublicViewer, 'username' | 'displayName'>
  gift?: GiftInfo
}

const cleanText = (text: string | undefined, limit = 120) => compactText(text).slice(0, limit)

function publicGift({ id, name, coins, imageUrl }: GiftInfo): GiftInfo | null {
  if (!cleanText(name)) return null
  return { id: cleanText(id), name: cleanText(name), coins, imageUrl: cleanText(imageUrl, 500) }
}

export function publicPayload(
  { id, name, trigger, action }: StreamInteraction,
  { user, gift }: Cause,
  stamp: Pick<InteractionFired, 'source' | 'timestamp'>,
): InteractionFired {
  const username = cleanText(user?.username || user?.displayName, 80) || 'viewer'
  return {
    id,
    name,
    ...stamp,
    trigger: { event: trigger.event, label: triggerLabel(trigger) },
    action: { ...action, keyLabel: keyLabel(action.key) },
    user: { username, displayName: cleanText(user?.displayName, 80) || username },
    gift: gift ? publicGift(gift) : null,
  }
}

/** What a test shows while the streamer has nothing of their own. */
export const sampleInteraction = normalizeStreamInteraction(
  {
    id: 'sample-jump',
    name: 'Jump',
    cooldownSeconds: 1,
    trigger: { event: 'gift_specific', specificGift: 'Donut' },
  },
  0,
)

const TESTED_WITHOUT_GIFT: readonly TriggerKind[] = ['follows', 'share', 'sub', 'likes', 'chat_command']

export function testCauseOf(trigger: TriggerRule): Cause {
  const user = { username: 'BestViewerEver', displayName: 'BestViewerEver' }
  if (TESTED_WITHOUT_GIFT.includes(trigger.event)) return { user }
  const gift = {
    id: trigger.specificGiftId ?? 'donut-test',
    name: trigger.specificGift ?? 'Donut',
    coins: Math.max(1, Math.floor(trigger.coinThreshold ?? 30)),
    imageUrl: '/images/gift-coin.png',
  }
  return { user, gift }
}
