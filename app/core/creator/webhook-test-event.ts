import { EVENT_TYPES, type TriggerEvent } from '#contracts/trigger-matcher.ts'
import type { TriggerRule } from '#contracts/trigger-rules.ts'

type Payload = TriggerEvent['payload']

function detailsOf(trigger: TriggerRule, type: string): Payload {
  if (trigger.event === 'first') return { message: 'First activity' }
  const likes = Math.max(1, trigger.likeThreshold ?? 1)
  const gift = {
    id: trigger.specificGiftId || 'test-gift',
    name: trigger.specificGift || 'Rose',
    coins: Math.max(1, trigger.coinThreshold ?? 1),
  }
  const details: Record<string, Payload> = {
    share: { count: 1 },
    like: { count: likes, total: likes },
    chat: { message: trigger.command || '!command' },
    gift: { gift, repeatCount: 1, isFinal: true },
  }
  return details[type] ?? {}
}

/** The least that fits the trigger. Marked as a test, it doesn't use up anybody's first activity. */
export function buildTestEvent(trigger: TriggerRule): TriggerEvent {
  const { event, who } = trigger
  const type = event === 'first' ? 'chat' : EVENT_TYPES[event]
  const user: Payload['user'] = {
    id: 'test-viewer',
    username: 'test_viewer',
    displayName: 'Test Viewer',
    platform: 'tiktok',
    ...(who === 'follower' && { followRole: 1 }),
    ...(who === 'sub' && { isSubscriber: true }),
    ...(who === 'mod' && { isModerator: true }),
  }
  return { type, payload: { id: `webhook-test-${event}`, isTest: true, user, ...detailsOf(trigger, type) } }
}
