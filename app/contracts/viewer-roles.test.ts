import { describe, expect, test } from 'vitest'
import {
  isRoleAllowed,
  isStreamer,
  isUserAllowed,
  teamLevelStatus,
  type UserPermissions,
} from './viewer-roles.ts'

const stranger = {}
const moderator = { isModerator: true }

test.each([
  [' Everyone ', stranger, true],
  ['MODERATORS', moderator, true],
  ['MODERATORS', stranger, false],
  ['vip', moderator, false],
  [['team', 'vip'], { isTeamMember: true }, true],
  [new Set(['followers', 'subscriber']), { isSubscriber: true }, true],
  [{ mods: true, followers: false }, moderator, true],
  [{ mods: true, followers: false }, { isFollower: true }, false],
  [[], moderator, false],
  [undefined, moderator, false],
  [true, moderator, false],
  ['constructor', moderator, false],
])('the roles %o admit %o: %s', (allowed, viewer, admitted) => {
  expect(isRoleAllowed(viewer, allowed)).toBe(admitted)
})

describe('allowed users', () => {
  const nobody: UserPermissions = {
    allUsers: false,
    followers: false,
    subscribers: false,
    moderators: false,
    teamMembers: false,
    teamMemberMinLevel: 1,
    topGifters: false,
    topGifterCount: 3,
  }
  const everyRole = {
    isFollower: true,
    isModerator: true,
    isSubscriber: true,
    isTeamMember: true,
    teamMemberLevel: 50,
    topGifterRank: 1,
  }

  test('without a record everyone passes, with every switch off nobody does', () => {
    expect(isUserAllowed(stranger, null)).toBe(true)
    expect(isUserAllowed(everyRole, nobody)).toBe(false)
  })

  test.each([
    [{ allUsers: true }, stranger, true],
    [{ moderators: true }, moderator, true],
    [{ subscribers: true }, moderator, false],
    [{ followers: true }, { isFollower: true }, true],
    [{ teamMembers: true }, { isTeamMember: true }, true],
    [{ teamMembers: true, teamMemberMinLevel: 5 }, { isTeamMember: true, teamMemberLevel: 5 }, true],
    [{ teamMembers: true, teamMemberMinLevel: 5 }, { isTeamMember: true, teamMemberLevel: 3 }, false],
    [{ teamMembers: true, teamMemberMinLevel: 5 }, { isTeamMember: true }, false],
    [{ topGifters: true }, { topGifterRank: 3 }, true],
    [{ topGifters: true }, { topGifterRank: 4 }, false],
    [{ topGifters: true }, { topGifterRank: 0 }, false],
    [{ topGifters: true, topGifterCount: 0 }, { topGifterRank: 1 }, false],
  ])('%o lets %o in: %s', (permissions, viewer, admitted) => {
    expect(isUserAllowed(viewer, { ...nobody, ...permissions })).toBe(admitted)
  })

  test('a refused team member learns whether the level is low or not known yet', () => {
    const permissions = { ...nobody, teamMembers: true, teamMemberMinLevel: 5 }
    expect(teamLevelStatus({ teamMemberLevel: 3 }, permissions)).toBe('low')
    expect(teamLevelStatus({ teamMemberLevel: 0 }, permissions)).toBe('unknown')
  })
})

test.each([
  ['tiktok', 'Some_Streamer', ' @some_streamer', true],
  ['twitch', 'some_streamer', 'some_streamer', false],
  ['tiktok', 'another', 'some_streamer', false],
  ['tiktok', '', '', false],
  ['tiktok', '', '@', false],
])('%s viewer %o is the streamer %o: %s', (platform, canonicalUsername, configured, expected) => {
  expect(isStreamer({ platform, canonicalUsername }, configured)).toBe(expected)
})
