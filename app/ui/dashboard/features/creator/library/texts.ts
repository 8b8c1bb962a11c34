import type { CreatorLayer, CreatorTrigger, LayerType, WebhookStatus } from '#contracts/features/creator.ts'
import { isUnset } from '#contracts/readers.ts'
import type { TriggerKind } from '#contracts/trigger-rules.ts'
import { isolated } from '#overlay/shared/isolated.ts'

const MINUTE = 60_000
const HOUR = 60 * MINUTE
const DAY = 24 * HOUR

export const counted = (count: number, thing: string) => `${count} ${thing}${count === 1 ? '' : 's'}`

export function timeAgo(time: number, now = Date.now()): string {
  if (!time) return ''
  const passed = now - time
  if (passed < MINUTE) return 'just now'
  if (passed < HOUR) return `${Math.floor(passed / MINUTE)}m ago`
  if (passed < DAY) return `${Math.floor(passed / HOUR)}h ago`
  if (passed < 7 * DAY) return `${Math.floor(passed / DAY)}d ago`
  return isolated(new Date(time).toLocaleDateString(undefined, { month: 'short', day: 'numeric' }))
}

const SUMMARY_ORDER: LayerType[] = [
  'text',
  'image',
  'avatar',
  'giftImage',
  'gif',
  'video',
  'background',
  'audio',
]

/** "4 layers · 3 text, 1 avatar" */
export function countLayers(layers: readonly CreatorLayer[]): string {
  const parts = SUMMARY_ORDER.flatMap(type => {
    const count = layers.filter(layer => layer?.type === type).length
    return count > 0 ? `${count} ${type === 'giftImage' ? 'gift image' : type}` : []
  })
  return [counted(layers.length, 'layer'), parts.slice(0, 3).join(', ')].filter(Boolean).join(' · ')
}

const STATUS_TEXTS: Record<WebhookStatus['state'], string> = {
  not_tested: 'Not tested',
  sent: 'Sent',
  blocked: 'Blocked',
  failed: 'Failed',
  no_match: 'No match',
}

export const webhookStatusText = ({ state }: WebhookStatus) => STATUS_TEXTS[state]

const TRIGGER_TEXTS: Record<Exclude<TriggerKind, 'gift_min'>, string> = {
  join: 'Join',
  first: 'First activity',
  share: 'Share',
  follows: 'Follow',
  sub: 'Subscribe',
  likes: 'Likes',
  chat_command: 'Command',
  gift: 'Gift',
  gift_specific: 'Specific gift',
  shop: 'TikTok Shop',
}

export function webhookTriggerText({
  event,
  coinThreshold: min,
  maxCoinThreshold: max,
}: CreatorTrigger): string {
  if (event === 'gift_min') return isUnset(max) ? `Gift ≥ ${min} coins` : `Gift ${min}–${max} coins`
  return event ? TRIGGER_TEXTS[event] : 'Webhook'
}
