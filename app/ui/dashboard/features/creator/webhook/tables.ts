import {
  type CreatorTrigger,
  NOT_TESTED,
  WEBHOOK_KIND,
  type WebhookItem,
} from '#contracts/features/creator.ts'
import type { TriggerKind } from '#contracts/trigger-rules.ts'
import { shortId } from '../short-id.ts'
import { DEFAULT_TRIGGER } from '../trigger/trigger.ts'

const { specificUser: _specificUser, ...FOR_ANY_VIEWER } = DEFAULT_TRIGGER

export const DEFAULT_WEBHOOK_TRIGGER: CreatorTrigger = { ...FOR_ANY_VIEWER, event: 'join' }

export const WEBHOOK_WHO_OPTIONS = {
  everyone: 'Everyone',
  follower: 'Any Follower',
  sub: 'Any Subscriber',
  mod: 'Any Moderator',
}

export const WEBHOOK_TRIGGER_OPTIONS: Record<TriggerKind, string> = {
  join: 'Join',
  first: 'First user activity',
  share: 'Share',
  follows: 'Follow',
  sub: 'Subscribe',
  likes: 'Sending likes (taps)',
  chat_command: 'Commenting a command',
  gift: 'Sending any gift',
  gift_min: 'Sending a gift within a coin range',
  gift_specific: 'Sending a specific gift',
  shop: 'Purchasing a product from TikTok Shop (not heard of yet)',
}

export const normalizeWebhookWho = (who = '') =>
  (Object.hasOwn(WEBHOOK_WHO_OPTIONS, who) ? who : 'everyone') as keyof typeof WEBHOOK_WHO_OPTIONS

export const newWebhook = (): WebhookItem => ({
  id: shortId(),
  name: 'Webhook',
  savedAt: Date.now(),
  duration: 5,
  kind: WEBHOOK_KIND,
  trigger: DEFAULT_WEBHOOK_TRIGGER,
  webhook: { url: '', lastStatus: NOT_TESTED },
  layers: [],
})
