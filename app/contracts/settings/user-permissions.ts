import { clamp, flag, recordOf } from '../readers.ts'
import { teamMemberMinLevel, type UserPermissions } from '../viewer-roles.ts'

export const userPermissionsDefaults: UserPermissions = {
  allUsers: false,
  followers: false,
  subscribers: true,
  moderators: true,
  teamMembers: false,
  teamMemberMinLevel: 1,
  topGifters: true,
  topGifterCount: 3,
}

export function normalizeUserPermissions(value: unknown): UserPermissions {
  const given = recordOf(value)
  const defaults = userPermissionsDefaults
  return {
    allUsers: flag(given.allUsers, defaults.allUsers),
    followers: flag(given.followers, defaults.followers),
    subscribers: flag(given.subscribers, defaults.subscribers),
    moderators: flag(given.moderators, defaults.moderators),
    teamMembers: flag(given.teamMembers, defaults.teamMembers),
    teamMemberMinLevel: teamMemberMinLevel(given),
    topGifters: flag(given.topGifters, defaults.topGifters),
    topGifterCount: clamp(given.topGifterCount, 1, 25, defaults.topGifterCount),
  }
}
