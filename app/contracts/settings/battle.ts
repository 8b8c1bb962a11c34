/** The rules of the chat battle. Chances are 0 to 1. */
export interface BattleSettings {
  joinDuration: number
  /** Seconds before the arena closes at which chat is told. */
  countdownAlerts: number[]
  /** Viewers, not bots. */
  minPlayers: number
  maxPlayers: number
  botFill: boolean
  /** Bots fill the arena up to this many players. */
  botMinimum: number
  cooldown: number
  chaosChance: number
  ddosChance: number
  defenderSaveChance: number
  /** The pause after each line. */
  commentaryDelay: number
  triggerPermission: 'everyone' | 'followers' | 'mods' | 'streamer'
  /** Where older files keep `cooldownMs` of the section `outboundChat`. */
  chatRateLimitMs: number
}

export const battleDefaults: BattleSettings = {
  joinDuration: 60000,
  countdownAlerts: [45, 30, 15],
  minPlayers: 2,
  maxPlayers: 50,
  botFill: true,
  botMinimum: 6,
  cooldown: 300000,
  chaosChance: 0.1,
  ddosChance: 0.05,
  defenderSaveChance: 0.35,
  commentaryDelay: 2500,
  triggerPermission: 'everyone',
  chatRateLimitMs: 15000,
}
