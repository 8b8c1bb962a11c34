import type {
  ChatPayload,
  EngagementState,
  GifterRecord,
  GiftInfo,
  GiftPayload,
  LikerRecord,
  SessionCounters,
  StreakRecord,
} from '#contracts/engagement.ts'
import { Ranking } from './ranking.ts'
import { NO_ROOM_LIKES, type RoomLikes } from './room-likes.ts'

export const MAX_CHAT = 40
export const MAX_RECENT_GIFTS = 12

interface SeenGift extends GiftInfo {
  count: number
}

/** Gifts that every room knows. They lend their coins to live gifts that come without. */
export const SEEN_GIFT_SEEDS: readonly SeenGift[] = [
  { id: '5655', name: 'Rose', coins: 1, imageUrl: '', count: 0 },
  { id: '9087', name: 'Flame heart', coins: 1, imageUrl: '', count: 0 },
  { id: '5269', name: 'TikTok', coins: 1, imageUrl: '', count: 0 },
  { id: '15231', name: 'Love you so much', coins: 1, imageUrl: '', count: 0 },
  { id: '7832', name: 'Blow a kiss', coins: 1, imageUrl: '', count: 0 },
]

/** Everything known about the live session. Rows and payloads in it are replaced, never changed. */
export interface Session {
  counters: SessionCounters
  /** Of the counted follows, those that nobody in the room made. */
  testFollows: number
  roomLikes: RoomLikes
  /** By display name, in the order of first appearance. */
  giftCounts: Map<string, number>
  giftsSeen: Map<string, SeenGift>
  heartMeGiftIds: Set<string>
  gifters: Ranking<GifterRecord>
  likers: Ranking<LikerRecord>
  /** One row for each viewer and gift. */
  streaks: Ranking<StreakRecord>
  chat: ChatPayload[]
  recentGifts: GiftPayload[]
  giftHighlights: EngagementState['giftHighlights']
}

export function createSession(): Session {
  return {
    counters: {
      likes: 0,
      shares: 0,
      follows: 0,
      viewers: 0,
      gifts: 0,
      coins: 0,
      subscribers: 0,
      heartMes: 0,
    },
    testFollows: 0,
    roomLikes: NO_ROOM_LIKES,
    giftCounts: new Map(),
    giftsSeen: new Map(SEEN_GIFT_SEEDS.map(gift => [gift.id, gift])),
    heartMeGiftIds: new Set(),
    gifters: new Ranking(gifter => gifter.coins),
    likers: new Ranking(liker => liker.likes),
    streaks: new Ranking(streak => streak.repeatCount),
    chat: [],
    recentGifts: [],
    giftHighlights: { topGift: null, streak: { current: null, best: null } },
  }
}

/** Costs the same however many viewers the session has. */
export function copySession(session: Session): Session {
  return {
    ...session,
    counters: { ...session.counters },
    giftCounts: new Map(session.giftCounts),
    giftsSeen: new Map(session.giftsSeen),
    heartMeGiftIds: new Set(session.heartMeGiftIds),
    gifters: session.gifters.copy(),
    likers: session.likers.copy(),
    streaks: session.streaks.copy(),
    giftHighlights: { ...session.giftHighlights },
  }
}

/** The list with one more item at its end, cut to its newest. */
export function withNewest<Item>(list: readonly Item[], item: Item, limit: number): Item[] {
  return [...list.slice(1 - limit), item]
}
