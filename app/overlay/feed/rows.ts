import type { EngagementEvent, PublicViewer } from '../../contracts/engagement.ts'
import type { FeedSettings } from '../../contracts/settings/feed.ts'

interface RowBase {
  user: PublicViewer
}

export interface ChatRow extends RowBase {
  kind: 'chat'
  message: string
}

export interface NoticeRow extends RowBase {
  kind: NoticeKind
  text: string
}

export interface GiftRow extends RowBase {
  kind: 'gift'
  gift: { name: string; imageUrl: string; count: number; coins: number }
}

export type FeedRow = ChatRow | NoticeRow | GiftRow

export type NoticeKind = 'follow' | 'like' | 'subscribe' | 'share' | 'join'

interface NoticeStyle {
  emoji: string
  color: string
  toggle: keyof FeedSettings['notifications']
}

export const NOTICES: Record<NoticeKind, NoticeStyle & { text: (count: number) => string }> = {
  follow: { toggle: 'follows', emoji: '⭐', color: '#fbbf24', text: () => 'followed' },
  like: {
    toggle: 'likes',
    emoji: '❤️',
    color: '#f87171',
    text: count => (count > 1 ? `sent ${count} likes` : 'sent a like'),
  },
  subscribe: { toggle: 'subscribes', emoji: '💜', color: '#a78bfa', text: () => 'subscribed' },
  share: { toggle: 'shares', emoji: '📣', color: '#38bdf8', text: () => 'shared the stream' },
  join: { toggle: 'joins', emoji: '👋', color: '#94a3b8', text: () => 'joined' },
}
export const GIFT_NOTICE: NoticeStyle = { toggle: 'gifts', emoji: '🎁', color: '#f472b6' }

export function noticeRow({ type, payload }: EngagementEvent): NoticeRow | undefined {
  if (!(type in NOTICES)) return undefined
  const kind = type as NoticeKind
  const { user } = payload as { user: PublicViewer }
  return { kind, user, text: NOTICES[kind].text('count' in payload ? payload.count : 1) }
}

export function isShown(kind: FeedRow['kind'], settings: FeedSettings): boolean {
  if (kind === 'chat') return settings.showChat
  return settings.notifications[(kind === 'gift' ? GIFT_NOTICE : NOTICES[kind]).toggle]
}
