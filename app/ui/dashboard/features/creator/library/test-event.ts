import type { CreatorTrigger } from '#contracts/features/creator.ts'
import type { SampleEvent } from '#contracts/features/engagement.ts'
import { type TriggerKind, withoutAtSign } from '#contracts/trigger-rules.ts'
import { shortId } from '../short-id.ts'

/** The made-up event that sets a design off. There is none for a purchase. */
export const TRIGGER_TEST_TYPE: Partial<Record<TriggerKind, string>> = {
  join: 'member',
  follows: 'follow',
  first: 'follow',
  likes: 'likes',
  share: 'share',
  sub: 'subscribe',
  gift: 'gift',
  gift_min: 'gift',
  gift_specific: 'gift',
  chat_command: 'chat',
}

const DETAILS: Partial<Record<TriggerKind, (trigger: CreatorTrigger) => SampleEvent>> = {
  // A Screen greets each viewer once, so the same one would show nothing at the second test.
  first: () => ({ userId: `test-viewer-${shortId()}` }),
  likes: ({ likeThreshold }) => ({ count: Number(likeThreshold) || 1 }),
  chat_command: ({ command }) => ({ message: command || '!command' }),
  gift_min: ({ coinThreshold }) => ({ coins: Number(coinThreshold) || 1 }),
  gift_specific: ({ specificGift, specificGiftId }) => ({
    giftName: specificGift || 'Gift',
    giftId: specificGiftId || 'test-specific-gift',
  }),
}

export function buildTestBody(trigger: CreatorTrigger): SampleEvent {
  const { event, who = 'everyone', specificUser } = trigger
  return {
    who,
    bypassCooldown: true,
    ...(who === 'specific' && { username: withoutAtSign(specificUser) }),
    ...(event && DETAILS[event]?.(trigger)),
  }
}
