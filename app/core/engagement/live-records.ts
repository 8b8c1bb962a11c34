import type { JsonRecord } from '#contracts/readers.ts'

/**
 * What the engine is told of each event, under the names that the platform adapters give their fields. What an event
 * does not say is absent. The names are certain and the values are only claimed: a viewer may be called by a megabyte,
 * and a request may hold anything. So whoever reads one judges it (`raw-fields.ts`).
 */

export interface LiveViewer {
  userId?: string
  /** The handle. */
  uniqueId?: string
  nickname?: string
  profilePictureUrl?: string
  /** 0: follows nobody here. 2: the streamer follows back. */
  followRole?: number
  isModerator?: boolean
  isSubscriber?: boolean
  userBadges?: Array<{ badgeSceneType: number; level?: number }>
  userSceneTypes?: number[]
  /** 0: no such badge. */
  teamMemberLevel?: number
  gifterLevel?: number
  topGifterRank?: number
}

export interface ChatFields {
  comment?: string
}

export interface LikeFields {
  likeCount?: number
  /** Of all viewers since the room opened. */
  totalLikeCount?: number
}

export interface LiveGift {
  giftId?: number | string
  giftName?: string
  describe?: string
  /** Coins for a single gift. */
  diamondCount?: number
  /** 1: can be sent in a streak. */
  giftType?: number
  giftPictureUrl?: string
  repeatCount?: number
  repeatEnd?: boolean
  /** The gift's entry in the platform's own list, as it came. */
  extendedGiftInfo?: JsonRecord
}

export interface RoomUserFields {
  viewerCount?: number
}

interface LevelUpRecord {
  user?: LiveViewer
  level?: number
}

export interface LiveRecords {
  chat: LiveViewer & ChatFields
  like: LiveViewer & LikeFields & { roomId?: string }
  follow: LiveViewer
  share: LiveViewer & { shareCount?: number }
  join: LiveViewer
  roomUser: RoomUserFields
  subscribe: LiveViewer
  gift: LiveViewer & LiveGift
  gifterLevelUp: LevelUpRecord
  fanLevelUp: LevelUpRecord
  battleStart: { battleId?: string; battleType?: number }
  battleEnd: { battleId?: string; outcome?: 'win' | 'lose' }
  pinnedComment: { pinId?: string; user?: LiveViewer }
  treasureChest: { envelopeId?: string; diamondCount?: number; peopleCount?: number; user?: LiveViewer }
}

/** Fits every event. */
export type AnyRecord = LiveRecords['chat'] &
  LiveRecords['like'] &
  LiveRecords['share'] &
  LiveRecords['roomUser'] &
  LiveRecords['gift'] &
  LiveRecords['gifterLevelUp'] &
  LiveRecords['battleStart'] &
  LiveRecords['battleEnd'] &
  LiveRecords['pinnedComment'] &
  LiveRecords['treasureChest']
