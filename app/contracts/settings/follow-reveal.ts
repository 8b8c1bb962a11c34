import { choice, clamp, recordOf } from '../readers.ts'

/** The games whose ranks a new follower can be shown with. */
export const FOLLOW_REVEAL_GAMES = [
  'rl',
  'apex',
  'valorant',
  'cod',
  'dbd',
  'fortnite',
  'marvel',
  'r6',
] as const

export type RankGame = (typeof FOLLOW_REVEAL_GAMES)[number]

export const MAX_COOLDOWN_MINUTES = 120

export interface FollowRevealSettings {
  enabled: boolean
  rankGame: RankGame
  /** 0 to 1. */
  soundVolume: number
  /** How long the same viewer gets no second reveal. */
  cooldownMinutes: number
}

export const followRevealDefaults: FollowRevealSettings = {
  enabled: true,
  rankGame: 'rl',
  soundVolume: 0.5,
  cooldownMinutes: 10,
}

/** The file may hold anything in the section, and a window's unsaved draft as well. */
export function readFollowReveal(stored: unknown): FollowRevealSettings {
  const { enabled, rankGame, soundVolume, cooldownMinutes } = recordOf(stored)
  const usual = followRevealDefaults
  return {
    enabled: enabled !== false,
    rankGame: choice(rankGame, FOLLOW_REVEAL_GAMES, usual.rankGame),
    soundVolume: clamp(soundVolume ?? undefined, 0, 1, usual.soundVolume),
    cooldownMinutes: clamp(cooldownMinutes ?? undefined, 0, MAX_COOLDOWN_MINUTES, usual.cooldownMinutes),
  }
}
