import type { Platform } from '#contracts/engagement.ts'
import { isRecord, type JsonRecord, readNumber, recordOf, recordsOf } from '#contracts/readers.ts'
import type { AnyRecord, LiveViewer } from './live-records.ts'
import { wholeNumber } from './raw-fields.ts'

/**
 * The way in for events that don't come from a TikTok room. Chat servers, requests and samples each have names of their
 * own for the same things, and only this file knows them.
 */

/** Each field has to be named, and may hold anything: whoever reads one judges it. */
type Claims<Fields> = Record<keyof Fields, unknown>

/** Of amounts, 0 says something too. One that can't be read may be what is wrong with the event. */
function firstAmount(...values: unknown[]): unknown {
  const readable = values.findIndex(value => readNumber(value) !== undefined)
  return readable < 0 ? values.find(value => value !== undefined) : values[readable]
}

function isTrueFlag(value: unknown): boolean {
  return value === true || value === 1 || value === '1' || value === 'true'
}

/** On TikTok only a real `true` gives a role, because moderators may command the stream. */
function tiktokRoles(raw: JsonRecord) {
  const identity = recordOf(raw.userIdentity)
  const { subscriber } = recordOf(raw.badges)
  const moderator = [raw.isModerator ?? undefined, identity.isModeratorOfAnchor ?? undefined]
  return {
    isModerator: moderator.some(signal => signal !== undefined) ? moderator.includes(true) : undefined,
    isSubscriber:
      [raw.isSubscriber, identity.isSubscriberOfAnchor, raw.subscriber, subscriber].includes(true) ||
      subscriber === 1,
  }
}

/** Chat servers send roles as texts and numbers. */
function chatRoles(raw: JsonRecord) {
  const badges = recordOf(raw.badges)
  return {
    isModerator: Boolean(raw.isModerator || raw.mod || badges.broadcaster === '1'),
    isSubscriber: Boolean(raw.isSubscriber || raw.subscriber || badges.subscriber),
  }
}

export function readViewer(raw: JsonRecord, platform: Platform): LiveViewer {
  const isTikTok = platform === 'tiktok'
  const { userBadges, userSceneTypes } = raw
  const { isModerator, isSubscriber } = isTikTok ? tiktokRoles(raw) : chatRoles(raw)
  const viewer: Claims<LiveViewer> = {
    userId: raw.userId || raw.user_id || raw['user-id'],
    // Permissions compare the handle, and TikTok has no other name for it.
    uniqueId: isTikTok ? raw.uniqueId : raw.username || raw.uniqueId,
    nickname: raw.nickname || raw.displayName || raw.username || raw.name,
    profilePictureUrl: raw.profilePictureUrl || raw.profilePicture || raw.avatarUrl || raw.avatar_thumb,
    followRole: raw.followRole ?? raw.follow_role ?? recordOf(raw.followInfo).followStatus,
    isModerator,
    isSubscriber,
    userBadges: recordsOf(userBadges).map(badge => ({
      badgeSceneType: wholeNumber(badge.badgeSceneType ?? badge.badge_scene_type ?? badge.sceneType),
      level: badge.level ?? badge.badgeLevel ?? badge.lvl,
    })),
    userSceneTypes: Array.isArray(userSceneTypes) ? userSceneTypes.map(scene => wholeNumber(scene)) : [],
    teamMemberLevel: raw.teamMemberLevel ?? raw.team_member_level,
    gifterLevel: raw.gifterLevel ?? raw.gifter_level,
    topGifterRank: raw.topGifterRank,
  }
  return viewer as LiveViewer
}

/** What this doesn't know passes as it is. */
export function readRecord(event: unknown, platform: Platform = 'tiktok'): AnyRecord {
  const raw = recordOf(event)
  const details = recordOf(raw.giftDetails)
  const record: Partial<Claims<AnyRecord>> = {
    ...raw,
    ...readViewer(raw, platform),
    user: isRecord(raw.user) ? readViewer(raw.user, platform) : undefined,
    comment: raw.comment || raw.message || raw.text,
    likeCount: firstAmount(raw.likeCount, raw.count),
    shareCount: firstAmount(raw.shareCount, raw.count),
    viewerCount: raw.viewerCount ?? raw.viewers ?? raw.count,
    giftId: raw.giftId || raw.id || details.giftId,
    giftName: raw.giftName || raw.name || details.giftName,
    giftPictureUrl: raw.giftPictureUrl || raw.giftImage || raw.imageUrl || details.image,
    giftType: raw.giftType || raw.gift_type || details.giftType,
    diamondCount: firstAmount(
      raw.diamondCount,
      raw.diamond_count,
      raw.coins,
      raw.coinCount,
      details.diamondCount,
    ),
    repeatCount: firstAmount(raw.repeatCount, raw.repeat_count),
    repeatEnd: isTrueFlag(raw.repeatEnd) || isTrueFlag(raw.repeat_end),
  }
  return record as AnyRecord
}
