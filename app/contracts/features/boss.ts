export const INTRO_TITLE_MS = 2000
export const INTRO_COUNTDOWN_FROM = 3
export const INTRO_TICK_MS = 1000
export const INTRO_TOTAL_MS = INTRO_TITLE_MS + INTRO_COUNTDOWN_FROM * INTRO_TICK_MS
export const OUTRO_DURATION_MS = 2000
/** On the clock of the first level, and of one that was skipped to. */
export const FRESH_CLOCK_SECONDS = 60
export const MAX_CONTRIBUTORS = 5

/** Highest first. */
const MULTIPLIER_TIERS = [
  { coins: 2000, multiplier: 2, label: 'x2', nextLabel: null },
  { coins: 1000, multiplier: 1.75, label: 'x1.75', nextLabel: 'x2' },
  { coins: 500, multiplier: 1.5, label: 'x1.5', nextLabel: 'x1.75' },
  { coins: 250, multiplier: 1.25, label: 'x1.25', nextLabel: 'x1.5' },
  { coins: 0, multiplier: 1, label: 'x1', nextLabel: 'x1.25' },
] as const

export interface BossMultiplier {
  activeMultiplier: number
  coinsTotal: number
  /** 0 at the top tier. */
  coinsToNext: number
  tier: string
  nextTier: string | null
  /** The gift that last raised it. */
  source: string | null
}

/** What the coins of a run have earned. */
export function multiplierFor(coinsTotal: number, source: string | null = null): BossMultiplier {
  const index = MULTIPLIER_TIERS.findIndex(({ coins }) => coinsTotal >= coins)
  const { multiplier, label, nextLabel } = MULTIPLIER_TIERS[index]!
  const next = MULTIPLIER_TIERS[index - 1]
  return {
    activeMultiplier: multiplier,
    coinsTotal,
    coinsToNext: next ? next.coins - coinsTotal : 0,
    tier: label,
    nextTier: nextLabel,
    source,
  }
}

/** "resolving" is the pause after a boss has fallen. */
export type BossPhase = 'idle' | 'active' | 'resolving'
export type BossPresentation = 'hidden' | 'intro' | 'active' | 'outro'

export interface BossContributor {
  userId: string
  username: string
  damage: number
  hits: number
  likes: number
  gifts: number
}

export interface BossPublicState {
  boss: {
    hp: number
    maxHp: number
    level: number
    /** In seconds. No state is pushed for the clock alone: pages count on from here. */
    timeRemaining: number
    isActive: boolean
    phase: BossPhase
    /** Rises with every level, escape and stop, so that a page can tell stale events. */
    generation: number
    presentation: BossPresentation
    introStartedAt: number
    introTitleMs: number
    introTickMs: number
    introCountdownFrom: number
    introDurationMs: number
    outroStartedAt: number
    outroDurationMs: number
    title: string
    theme: string
    position: string
    character: string
    enabled: boolean
  }
  /** `currentLikes` have not made a hit yet, over all viewers. */
  likes: { currentLikes: number; threshold: number }
  multiplier: BossMultiplier
  lps: { lps: number; totalLikes: number }
  contributors: BossContributor[]
  updatedAt: number
}

interface LevelEvent {
  maxHp: number
  phase: BossPhase
  generation: number
}

export interface BossSpawn extends LevelEvent {
  level: number
  /** Seconds on the clock. */
  timer: number
  presentation: 'active'
}

export interface BossHit extends LevelEvent {
  damage: number
  isCrit: boolean
  hp: number
  username: string
  multiplier: number
}

export interface BossDefeat extends LevelEvent {
  level: number
  nextLevel: number
  hp: number
  contributors: BossContributor[]
}

export interface BossOutro {
  presentation: 'outro'
  outroStartedAt: number
  outroDurationMs: number
}

export interface BossEvents {
  'boss-state': (state: BossPublicState) => void
  'boss-spawn': (spawn: BossSpawn) => void
  'boss-hit': (hit: BossHit) => void
  'boss-defeated': (defeat: BossDefeat) => void
  'boss-escaped': (outro: BossOutro & { level: number }) => void
  'boss-stop': (outro: BossOutro) => void
  'boss-multiplier': (raised: BossMultiplier & { username: string }) => void
}

export type BossOutcome =
  | { status: 'ok'; action?: 'start' | 'stop' | 'skip' | 'status' }
  | {
      status: 'ignored'
      reason: 'disabled' | 'already-running' | 'not-running' | 'unknown-command' | 'no-result'
    }

export type BossResult = BossOutcome & { state: BossPublicState }

export const LOCAL_BOSS_COMMANDS = ['/bossbattle start', '/bossbattle stop'] as const
export type LocalBossCommand = (typeof LOCAL_BOSS_COMMANDS)[number]

export interface BossApi {
  'GET /boss-status': () => BossPublicState
  'POST /boss/test-hit': () => BossResult
  'POST /boss/test-gift': () => BossResult
  'POST /boss/command': (body: { command: LocalBossCommand }) => BossResult
}
