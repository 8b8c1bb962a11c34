import type { TriggerAudience, TriggerKind } from '#contracts/trigger-rules.ts'
import type { GlyphName } from '../../../../shared/controls/glyph.tsx'

export interface Choice<Id> {
  id: Id
  name: string
  desc: string
  icon: GlyphName
}

interface EventChoice extends Choice<TriggerKind> {
  /** What a text can say about such an event. */
  tokens: readonly string[]
}

const USER_TOKENS = ['{username}', '{nickname}', '{uniqueId}', '{eventType}']
const GIFT_TOKENS = ['{giftName}', '{giftId}', '{repeatCount}', '{coins}']

const eventRow = (
  id: TriggerKind,
  name: string,
  desc: string,
  icon: GlyphName,
  ownTokens: readonly string[] = [],
): EventChoice => ({ id, name, desc, icon, tokens: [...USER_TOKENS, ...ownTokens] })

export const EVENTS = [
  eventRow('join', 'Join', 'When someone joins the live', 'user'),
  eventRow('follows', 'Follows', 'When someone follows you', 'follow'),
  eventRow('gift', 'Gift', 'When you receive any gift', 'gift', GIFT_TOKENS),
  eventRow('first', 'First user activity', 'First time someone interacts', 'bolt'),
  eventRow('share', 'Share', 'When someone shares your stream', 'share'),
  eventRow('sub', 'Subscribe', 'When someone subscribes', 'star'),
  eventRow('likes', 'Sending likes', 'When viewers send likes', 'heart', ['{likecount}', '{totallikecount}']),
  eventRow('chat_command', 'Chat command', 'When someone comments a command', 'chat', ['{comment}']),
  eventRow(
    'gift_min',
    'Gift coin range',
    'Gifts within a minimum and optional maximum coin price',
    'coin',
    GIFT_TOKENS,
  ),
  eventRow('gift_specific', 'Specific gift', 'Only a particular gift', 'gift', GIFT_TOKENS),
  eventRow('shop', 'TikTok Shop purchase', 'Not yet: TikTok tells Zintra of no purchases', 'bag'),
] as const

export const WHO = [
  { id: 'everyone', name: 'Everyone', desc: 'Anyone in chat', icon: 'earth' },
  { id: 'follower', name: 'Any follower', desc: 'Must follow you', icon: 'follow' },
  { id: 'sub', name: 'Any subscriber', desc: 'Must be subscribed', icon: 'star' },
  { id: 'top', name: 'Top gifter', desc: 'Your top supporter only', icon: 'crown' },
  { id: 'mod', name: 'Any moderator', desc: 'Mods only', icon: 'mod' },
  { id: 'specific', name: 'A specific user', desc: 'Pick by username', icon: 'user' },
] as const satisfies readonly Choice<TriggerAudience>[]

export const findEvent = (id: unknown) => EVENTS.find(event => event.id === id)
export const findAudience = (id: unknown) => WHO.find(audience => audience.id === id)
