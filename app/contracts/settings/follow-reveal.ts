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

export interface FollowRevealSettings {
  enabled: boolean
  rankGame: (typeof FOLLOW_REVEAL_GAMES)[number]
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
