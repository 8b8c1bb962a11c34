import type { Platform, PublicViewer } from '#contracts/engagement.ts'
import { isRecord, type JsonRecord, recordOf } from '#contracts/readers.ts'
import type { ViewerStanding } from '#contracts/viewer-roles.ts'
import { canBeLabel, cleanText, imageFrom, wholeNumber } from './raw-fields.ts'

type PublicRoles = Omit<PublicViewer, 'id' | 'username' | 'displayName' | 'avatarUrl' | 'platform'>

export interface ViewerRecord extends Required<ViewerStanding> {
  id: string
  username: string
  /** The handle itself, never a display name: this is what permissions compare. */
  canonicalUsername: string
  displayName: string
  avatarUrl: string
  platform: Platform
  gifterLevel: number
  /** What the event itself said about the viewer's roles. Only TikTok's travel with its events. */
  publicRoles: PublicRoles
}

export const UNNAMED = 'viewer'

const TEAM_BADGE = 10
const GIFTER_BADGE = 8

function badgeLevel(badges: unknown, scene: number): number {
  const badge = (Array.isArray(badges) ? badges : []).find(
    badge =>
      isRecord(badge) &&
      wholeNumber(badge.badgeSceneType ?? badge.badge_scene_type ?? badge.sceneType) === scene,
  )
  return wholeNumber(badge?.level ?? badge?.badgeLevel ?? badge?.lvl) ?? 0
}

interface Roles {
  followRole?: number
  /** Undefined: the event says nothing about it. */
  isModerator?: boolean
  isSubscriber: boolean
}

/** Only a real `true` gives a role here: moderators may command the stream. */
function tiktokRoles(raw: JsonRecord): Roles {
  const identity = recordOf(raw.userIdentity)
  const moderator = [raw.isModerator, identity.isModeratorOfAnchor]
  const subscriber = recordOf(raw.badges).subscriber
  return {
    followRole: wholeNumber(raw.followRole ?? undefined),
    isModerator: moderator.some(signal => signal !== undefined && signal !== null)
      ? moderator.includes(true)
      : undefined,
    isSubscriber:
      [raw.isSubscriber, identity.isSubscriberOfAnchor, raw.subscriber, subscriber].includes(true) ||
      subscriber === 1,
  }
}

/** Chat servers send roles as texts and numbers. */
function chatRoles(raw: JsonRecord): Roles {
  const badges = recordOf(raw.badges)
  return {
    followRole: wholeNumber(raw.followRole ?? raw.follow_role ?? recordOf(raw.followInfo).followStatus),
    isModerator: Boolean(raw.isModerator || raw.mod || badges.broadcaster === '1'),
    isSubscriber: Boolean(raw.isSubscriber || raw.subscriber || badges.subscriber),
  }
}

export function publicUser(viewer: ViewerRecord): PublicViewer {
  const { id, username, displayName, avatarUrl, platform, publicRoles } = viewer
  return { id, username, displayName, avatarUrl, platform, ...publicRoles }
}

/** The key of everything that is kept for one viewer. */
export function viewerKey(viewer: { platform: Platform; id: string }): string {
  return `${viewer.platform}:${viewer.id}`
}

/**
 * Turns whatever a platform says about a viewer into one record. TikTok shows team levels and top-gifter ranks on
 * some messages only, so the last known ones fill the gaps.
 */
export function createViewers() {
  const teamLevels = new Map<string, number>()
  const topGifterRanks = new Map<string, number>()

  /** Null when the event names nobody, or nobody that there could be. */
  function userFrom(raw: unknown, platform?: Platform): ViewerRecord | null {
    if (!isRecord(raw)) return null
    const from = cleanText(platform || raw.platform) || 'tiktok'
    const tiktok = from === 'tiktok'
    const names = [raw.uniqueId, raw.username, raw.displayName, raw.nickname, raw.name]
    const ids = [raw.userId, raw.user_id, raw['user-id']]
    const name = cleanText(names.find(Boolean))
    const id = cleanText(ids.find(Boolean)) || name
    if (!id || ![...names, ...ids].every(canBeLabel)) return null
    const username = name || UNNAMED

    const { followRole, isModerator, isSubscriber } = tiktok ? tiktokRoles(raw) : chatRoles(raw)
    const topGifterRank = tiktok
      ? wholeNumber(raw.topGifterRank ?? topGifterRanks.get(id) ?? undefined)
      : undefined
    let teamMemberLevel =
      badgeLevel(raw.userBadges, TEAM_BADGE) ||
      (wholeNumber(raw.teamMemberLevel ?? raw.team_member_level) ?? 0)
    if (tiktok) {
      if (teamMemberLevel > 0) teamLevels.set(id, teamMemberLevel)
      else teamMemberLevel = teamLevels.get(id) ?? 0
    }
    const gifterLevel =
      badgeLevel(raw.userBadges, GIFTER_BADGE) || (wholeNumber(raw.gifterLevel ?? raw.gifter_level) ?? 0)
    const scenes = tiktok && Array.isArray(raw.userSceneTypes) ? raw.userSceneTypes : []
    const isTeamMember = teamMemberLevel > 0 || scenes.some(scene => wholeNumber(scene) === TEAM_BADGE)

    return {
      id,
      username,
      canonicalUsername: cleanText(tiktok ? raw.uniqueId : raw.username || raw.uniqueId),
      displayName: cleanText(raw.nickname || raw.displayName || raw.username || raw.uniqueId) || username,
      avatarUrl: imageFrom(raw.profilePictureUrl || raw.profilePicture || raw.avatarUrl || raw.avatar_thumb),
      platform: from,
      isFollower: (followRole ?? 0) >= 1,
      isModerator: isModerator ?? false,
      isSubscriber,
      isTeamMember,
      teamMemberLevel,
      gifterLevel,
      topGifterRank: topGifterRank ?? 0,
      publicRoles: tiktok
        ? {
            ...(isModerator !== undefined && { isModerator }),
            ...(followRole !== undefined && { followRole }),
            ...(topGifterRank !== undefined && { topGifterRank }),
            ...(isSubscriber && { isSubscriber }),
            ...(isTeamMember && { isTeamMember }),
            ...(teamMemberLevel > 0 && { teamMemberLevel }),
            ...(gifterLevel > 0 && { gifterLevel }),
          }
        : {},
    }
  }

  return {
    userFrom,

    rememberTeamMemberLevel(userId: unknown, level: unknown): boolean {
      const id = cleanText(userId)
      const number = wholeNumber(level) ?? 0
      if (!id || number <= 0) return false
      teamLevels.set(id, number)
      return true
    },

    /** Rank 0 says that the viewer is no top gifter any more. */
    rememberTopGifterRank(userId: unknown, rank: unknown): boolean {
      const id = cleanText(userId)
      const number = wholeNumber(rank) ?? 0
      if (!id || number < 0) return false
      if (number === 0) topGifterRanks.delete(id)
      else topGifterRanks.set(id, number)
      return true
    },

    /** Ranks belong to one room: every new connection starts without them. */
    clearTopGifterRanks(): void {
      topGifterRanks.clear()
    },
  }
}
