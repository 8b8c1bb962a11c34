import type { Platform } from '#contracts/engagement.ts'
import { isRecord, type JsonRecord, readNumber, recordOf, recordsOf } from '#contracts/readers.ts'
import type { AnyRecord, LiveViewer } from './live-records.ts'
import { wholeNumber } from './raw-fields.ts'

/** Named like those of the record, but with anything in them. */
type Claims<Fields> = { [Name in keyof Fields]?: unknown }

/** The first that says anything, or else the first that was given: it may be what is wrong with the event. */
function first(...values: unknown[]): unknown {
  return values.find(Boolean) ?? values.find(value => value !== undefined)
}

/** Of amounts, 0 says something too. */
function firstAmount(...values: unknown[]): unknown {
  const given = values.filter(value => value !== undefined)
  return given.find(value => readNumber(value) !== undefined) ?? given[0]
}

function isTrueFlag(value: unknown): boolean {
  return value === true || value === 1 || value === '1' || value === 'true'
}

/** On TikTok only a real `true` gives a role, because moderators may command the stream. */
function tiktokRoles(raw: JsonRecord): Claims<LiveViewer> {
  const identity = recordOf(raw.userIdentity)
  const { subscriber } = recordOf(raw.badges)
  const moderator = [raw.isModerator ?? undefined, identity.isModeratorOfAnchor ?? undefined]
  return {
    followRole: raw.followRole,
    isModerator: moderator.some(signal => signal !== undefined) ? moderator.includes(true) : undefined,
    isSubscriber:
      [raw.isSubscriber, identity.isSubscriberOfAnchor, raw.subscriber, subscriber].includes(true) ||
      subscriber === 1,
  }
}

/** Chat servers send roles as texts and numbers. */
function chatRoles(raw: JsonRecord): Claims<LiveViewer> {
  const badges = recordOf(raw.badges)
  return {
    followRole: raw.followRole ?? raw.follow_role ?? recordOf(raw.followInfo).followStatus,
    isModerator: Boolean(raw.isModerator || raw.mod || badges.broadcaster === '1'),
    isSubscriber: Boolean(raw.isSubscriber || raw.subscriber || badges.subscriber),
  }
}

function viewerFields(raw: JsonRecord, platform: Platform): Claims<LiveViewer> {
  const { userBadges, userSceneTypes } = raw
  const isTikTok = platform === 'tiktok'
  return {
    userId: first(raw.userId, raw.user_id, raw['user-id']),
    // Permissions compare the handle, and TikTok has no other name for it.
    uniqueId: isTikTok ? raw.uniqueId : first(raw.username, raw.uniqueId),
    nickname: first(raw.nickname, raw.displayName, raw.username, raw.name),
    profilePictureUrl: first(raw.profilePictureUrl, raw.profilePicture, raw.avatarUrl, raw.avatar_thumb),
    userBadges: recordsOf(userBadges).map(badge => ({
      badgeSceneType: wholeNumber(badge.badgeSceneType ?? badge.badge_scene_type ?? badge.sceneType),
      level: badge.level ?? badge.badgeLevel ?? badge.lvl,
    })),
    userSceneTypes: Array.isArray(userSceneTypes) ? userSceneTypes.map(scene => wholeNumber(scene)) : [],
    teamMemberLevel: raw.teamMemberLevel ?? raw.team_member_level,
    gifterLevel: raw.gifterLevel ?? raw.gifter_level,
    ...(isTikTok ? tiktokRoles(raw) : chatRoles(raw)),
  }
}

/**
 * The one way in for events that don't come from a TikTok room: chat servers, requests and samples each have names of
 * their own for the same things. What this doesn't know passes as it is, and all of it is judged by who reads it.
 */
export function readRecord(event: unknown, platform: Platform = 'tiktok'): AnyRecord {
  const raw = recordOf(event)
  const details = recordOf(raw.giftDetails)
  const fields: Claims<AnyRecord> = {
    ...viewerFields(raw, platform),
    user: isRecord(raw.user) ? viewerFields(raw.user, platform) : undefined,
    comment: first(raw.comment, raw.message, raw.text),
    likeCount: firstAmount(raw.likeCount, raw.count),
    shareCount: firstAmount(raw.shareCount, raw.count),
    viewerCount: raw.viewerCount ?? raw.viewers ?? raw.count,
    giftId: first(raw.giftId, raw.id, details.giftId),
    giftName: first(raw.giftName, raw.name, details.giftName),
    giftPictureUrl: first(raw.giftPictureUrl, raw.giftImage, raw.imageUrl, details.image),
    giftType: first(raw.giftType, raw.gift_type, details.giftType),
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
  return { ...raw, ...fields } as AnyRecord
}
