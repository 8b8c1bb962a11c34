import { choice, clamp, type JsonRecord, readNumber, recordOf } from '../readers.ts'

const TRIGGER_PERMISSIONS = ['everyone', 'followers', 'mods', 'streamer'] as const

export type KeyMoment = 'announcements' | 'goals' | 'roundWinners' | 'champion' | 'countdown'

/** Which lines of a battle are posted in the room's chat, and how often at most. */
export interface ChatCommentary extends Record<KeyMoment, boolean> {
  enabled: boolean
  rateLimitMs: number
}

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
  triggerPermission: (typeof TRIGGER_PERMISSIONS)[number]
  /** Unstored until the streamer has changed it. */
  chatCommentary?: ChatCommentary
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

export const chatCommentaryDefaults: ChatCommentary = {
  enabled: true,
  rateLimitMs: 30000,
  announcements: true,
  goals: true,
  roundWinners: true,
  champion: true,
  countdown: true,
}

const HOUR_MS = 3_600_000
const MOST_PLAYERS = 999

function readChatCommentary(stored: JsonRecord): ChatCommentary {
  return {
    enabled: stored.enabled !== false,
    rateLimitMs: clamp(stored.rateLimitMs, 0, HOUR_MS, chatCommentaryDefaults.rateLimitMs),
    announcements: stored.announcements !== false,
    goals: stored.goals !== false,
    roundWinners: stored.roundWinners !== false,
    champion: stored.champion !== false,
    countdown: stored.countdown !== false,
  }
}

type NumberKey = {
  [Key in keyof BattleSettings]-?: BattleSettings[Key] extends number ? Key : never
}[keyof BattleSettings]

/** The section is stored as it was written, often by hand. These are rules that a battle can be played by. */
export function readBattleRules(section: unknown): Required<BattleSettings> {
  const stored = recordOf(section)
  const number = (key: NumberKey, min: number, max: number) =>
    clamp(stored[key] ?? battleDefaults[key], min, max, battleDefaults[key])
  const joinDuration = number('joinDuration', 0, HOUR_MS) || battleDefaults.joinDuration
  const alerts = Array.isArray(stored.countdownAlerts)
    ? stored.countdownAlerts
    : battleDefaults.countdownAlerts
  return {
    joinDuration,
    countdownAlerts: alerts
      .map(seconds => readNumber(seconds) ?? 0)
      .filter(seconds => seconds > 0 && seconds * 1000 < joinDuration),
    botFill: stored.botFill !== false,
    botMinimum: number('botMinimum', 1, MOST_PLAYERS),
    // Without bots, an empty arena would have no champion.
    minPlayers: number('minPlayers', stored.botFill === false ? 1 : 0, MOST_PLAYERS),
    maxPlayers: number('maxPlayers', 1, MOST_PLAYERS),
    cooldown: number('cooldown', 0, Number.MAX_SAFE_INTEGER),
    chaosChance: number('chaosChance', 0, 1),
    ddosChance: number('ddosChance', 0, 1),
    defenderSaveChance: number('defenderSaveChance', 0, 1),
    commentaryDelay: number('commentaryDelay', 0, HOUR_MS),
    triggerPermission: choice(stored.triggerPermission, TRIGGER_PERMISSIONS, 'everyone'),
    chatRateLimitMs: number('chatRateLimitMs', 0, HOUR_MS),
    chatCommentary: readChatCommentary(recordOf(stored.chatCommentary)),
  }
}
