import { aliasReader } from './aliases.ts'
import type { Platform } from './engagement.ts'
import { clampInteger, isRecord } from './readers.ts'
import { tiktokHandle } from './tiktok-handle.ts'

/** Who may use a feature. Neither test knows the streamer: callers let them through with `isStreamer`. */

export type ViewerRole = 'all_users' | 'followers' | 'mods' | 'subscribers' | 'team_member'

const ROLE_ALIASES: Record<ViewerRole, readonly string[]> = {
  all_users: ['all', 'everyone', 'all_user'],
  followers: ['follower'],
  mods: ['mod', 'moderator', 'moderators'],
  subscribers: ['subscriber'],
  team_member: ['team', 'team_members', 'teammember'],
}

/** What the tests read of a viewer. A field that is missing fails the test that needs it. */
export interface ViewerStanding {
  isFollower?: boolean
  isModerator?: boolean
  isSubscriber?: boolean
  isTeamMember?: boolean
  /** 0: not seen yet. The platform sends it on some messages only. */
  teamMemberLevel?: number
  /** 0: not among the room's top gifters. */
  topGifterRank?: number
}

/** The "allowed users" record that speech and song requests keep in their settings. */
export interface UserPermissions {
  allUsers: boolean
  followers: boolean
  subscribers: boolean
  moderators: boolean
  teamMembers: boolean
  teamMemberMinLevel: number
  topGifters: boolean
  topGifterCount: number
}

export const TEAM_MEMBER_MAX_LEVEL = 100

const ROLE_TESTS: Record<ViewerRole, (viewer: ViewerStanding) => boolean | undefined> = {
  all_users: () => true,
  followers: viewer => viewer.isFollower,
  mods: viewer => viewer.isModerator,
  subscribers: viewer => viewer.isSubscriber,
  team_member: viewer => viewer.isTeamMember,
}

const readRole = aliasReader(ROLE_ALIASES)

/** Settings hold roles as a list, as one name or as an object of switches. Names that mean nothing admit nobody. */
export function normalizeAllowedRoles(allowed: unknown): Set<ViewerRole> {
  let names: unknown[] = []
  if (typeof allowed === 'string') names = [allowed]
  else if (Array.isArray(allowed) || allowed instanceof Set) names = [...allowed]
  else if (isRecord(allowed)) names = Object.keys(allowed).filter(name => allowed[name])
  return new Set(names.map(readRole).filter(role => role !== undefined))
}

export function isRoleAllowed(viewer: ViewerStanding, allowed: unknown = []): boolean {
  return [...normalizeAllowedRoles(allowed)].some(role => ROLE_TESTS[role](viewer))
}

export function teamMemberMinLevel(permissions: { teamMemberMinLevel?: unknown } | null): number {
  return clampInteger(permissions?.teamMemberMinLevel, 1, TEAM_MEMBER_MAX_LEVEL, 1)
}

/** Tells a refused team member why: the level is too low, or has not been seen yet. */
export function teamLevelStatus(
  viewer: ViewerStanding,
  permissions: UserPermissions,
): 'ok' | 'low' | 'unknown' {
  const required = teamMemberMinLevel(permissions)
  if (required === 1) return 'ok'
  if (!viewer.teamMemberLevel) return 'unknown'
  return viewer.teamMemberLevel >= required ? 'ok' : 'low'
}

/** Without a record the feature is open to everyone. */
export function isUserAllowed(viewer: ViewerStanding, permissions: UserPermissions | null): boolean {
  if (!permissions) return true
  const rank = viewer.topGifterRank ?? 0
  return Boolean(
    permissions.allUsers ||
      (permissions.moderators && viewer.isModerator) ||
      (permissions.subscribers && viewer.isSubscriber) ||
      (permissions.followers && viewer.isFollower) ||
      (permissions.teamMembers && viewer.isTeamMember && teamLevelStatus(viewer, permissions) === 'ok') ||
      (permissions.topGifters && rank >= 1 && rank <= permissions.topGifterCount),
  )
}

/**
 * The streamer passes every test. Only the TikTok handle counts: anybody may carry the same name on another
 * platform, or choose it as a display name.
 */
export function isStreamer(
  viewer: { platform: Platform; canonicalUsername: string },
  tiktokUsername: string,
): boolean {
  const handle = tiktokHandle(tiktokUsername)
  return handle !== '' && viewer.platform === 'tiktok' && tiktokHandle(viewer.canonicalUsername) === handle
}
