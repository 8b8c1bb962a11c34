import {
  type BossOutro,
  type BossPhase,
  type BossPresentation,
  type BossPublicState,
  FRESH_CLOCK_SECONDS,
  INTRO_COUNTDOWN_FROM,
  INTRO_TICK_MS,
  INTRO_TITLE_MS,
  INTRO_TOTAL_MS,
  multiplierFor,
  OUTRO_DURATION_MS,
} from '#contracts/features/boss.ts'
import type { Settings } from '#contracts/settings/settings.ts'
import type { Broadcast } from '#contracts/socket-events.ts'
import type { Clock } from '../clock.ts'
import { tolerate } from '../tolerate.ts'
import { DEFAULT_CONFIG, levelHp, readBossConfig } from './config.ts'
import { createCrowd, type Fighter } from './crowd.ts'

const TICK_MS = 80
const STATE_EMIT_MS = 100
const DEFEAT_PAUSE_MS = 2500
const CARRY_BONUS_SECONDS = 15
const DAMAGE = { min: 2, max: 10, crit: 7 }

const TEST_FIGHTER: Fighter = { userId: 'crowd', username: 'Viewer' }
const TEST_GIFT = { userId: 'gift_tester', username: 'Stargazer', diamondCount: 25, giftName: 'Galaxy' }

/** Where a run can stand, and what pages are told of it. */
const STAGES = {
  hidden: { presentation: 'hidden', phase: 'idle' },
  intro: { presentation: 'intro', phase: 'idle' },
  fight: { presentation: 'active', phase: 'active' },
  fallen: { presentation: 'active', phase: 'resolving' },
  outro: { presentation: 'outro', phase: 'idle' },
} as const satisfies Record<string, { presentation: BossPresentation; phase: BossPhase }>

type Stage = keyof typeof STAGES

export interface BossGift extends Fighter {
  repeatCount?: number
  /** The price of one: a streak counts once. */
  diamondCount: number
  giftName: string
}

export interface BossDeps extends Partial<Clock> {
  readSettings(): Pick<Settings, 'bossOverlay'>
  broadcast: Broadcast
  random?: () => number
}

export type Boss = ReturnType<typeof createBoss>

/** The boss that viewers fight with likes, level after level, until one outlasts its clock. Nothing of it is stored. */
export function createBoss({
  readSettings,
  broadcast,
  random = Math.random,
  monotonicNow = () => performance.now(),
  wallNow = Date.now,
  setTimeout = globalThis.setTimeout,
  clearTimeout = globalThis.clearTimeout,
}: BossDeps) {
  let stage: Stage = 'hidden'
  let stageStartedAt = 0
  let generation = 0
  let level = 1
  let maxHp = DEFAULT_CONFIG.maxHp
  let hp = maxHp
  /** Ticks come late on a busy event loop, so the clock is reckoned from this and not counted down. */
  let deadline = 0
  let secondsLeftAtFall = 0
  let multiplier = multiplierFor(0)
  let crowd = createCrowd(monotonicNow)
  let likeQueue: Array<{ fighter: Fighter | undefined; count: number }> = []
  let dirtyState = false
  let lastEmitAt = 0
  let stageTimer: NodeJS.Timeout | undefined
  let tickTimer: NodeJS.Timeout | undefined

  const readConfig = () => readBossConfig(readSettings().bossOverlay)
  const after = (ms: number, step: () => void) => setTimeout(() => tolerate('the boss', step), ms).unref()

  /** Whatever the stage before was waiting for is called off. */
  function enter(next: Stage, lastsMs?: number, onEnd?: () => void): void {
    clearTimeout(stageTimer)
    stage = next
    stageStartedAt = wallNow()
    if (lastsMs && onEnd) stageTimer = after(lastsMs, onEnd)
  }

  function timeRemaining(): number {
    if (stage === 'fight') return Math.max(0, deadline - monotonicNow()) / 1000
    return stage === 'fallen' ? secondsLeftAtFall : 0
  }

  function getState(): BossPublicState {
    const { title, theme, position, character, enabled, threshold, showTopContributors } = readConfig()
    return {
      boss: {
        hp,
        maxHp,
        level,
        timeRemaining: timeRemaining(),
        isActive: stage === 'fight',
        phase: STAGES[stage].phase,
        generation,
        presentation: STAGES[stage].presentation,
        introStartedAt: stage === 'intro' ? stageStartedAt : 0,
        introTitleMs: INTRO_TITLE_MS,
        introTickMs: INTRO_TICK_MS,
        introCountdownFrom: INTRO_COUNTDOWN_FROM,
        introDurationMs: INTRO_TOTAL_MS,
        outroStartedAt: stage === 'outro' ? stageStartedAt : 0,
        outroDurationMs: OUTRO_DURATION_MS,
        title,
        theme,
        position,
        character,
        enabled,
      },
      likes: { currentLikes: crowd.currentLikes(), threshold },
      multiplier,
      lps: crowd.getLps(),
      contributors: showTopContributors ? crowd.getPublicContributors() : [],
      updatedAt: wallNow(),
    }
  }

  function emitState(): BossPublicState {
    dirtyState = false
    lastEmitAt = monotonicNow()
    const state = getState()
    broadcast('boss-state', state)
    return state
  }

  function keepTicking(): void {
    if (stage === 'fight' || likeQueue.length > 0) tickTimer ??= after(TICK_MS, tick)
  }

  function tick(): void {
    tickTimer = undefined
    // First, so that a failure further down doesn't stop the clock for good.
    if (stage === 'fight') keepTicking()
    processQueuedLikes()
    if (dirtyState && monotonicNow() - lastEmitAt >= STATE_EMIT_MS) emitState()
  }

  /** The clock goes first: pages have seen it run out, so no like may fell the boss afterwards. */
  function processQueuedLikes(): void {
    if (stage === 'fight' && timeRemaining() === 0) {
      beginOutro(outro => broadcast('boss-escaped', { level, ...outro }))
    }
    const batches = likeQueue
    likeQueue = []
    if (stage !== 'fight' || batches.length === 0) return
    const { threshold } = readConfig()
    for (const { fighter, count } of batches) {
      if (fighter) crowd.credit(fighter, { likes: count })
      applyHit(crowd.earnHits(fighter?.userId, count, threshold), fighter)
      dirtyState = true
    }
  }

  function applyHit(hits: number, fighter?: Fighter): void {
    if (hits === 0 || stage !== 'fight') return
    let dealt = 0
    for (let hit = 0; hit < hits && hp > 0; hit++) {
      const damage = DAMAGE.min + Math.floor(random() * (DAMAGE.max - DAMAGE.min + 1))
      hp = Math.max(0, hp - damage)
      dealt += damage
      broadcast('boss-hit', {
        damage,
        isCrit: damage >= DAMAGE.crit,
        hp,
        maxHp,
        phase: 'active',
        generation,
        username: fighter?.username ?? 'Viewer',
        multiplier: multiplier.activeMultiplier,
      })
    }
    if (fighter) crowd.credit(fighter, { damage: dealt, hits })
    if (hp === 0) resolveDefeat()
  }

  function resolveDefeat(): void {
    secondsLeftAtFall = timeRemaining()
    enter('fallen', DEFEAT_PAUSE_MS, () => beginLevel(level + 1, secondsLeftAtFall + CARRY_BONUS_SECONDS))
    broadcast('boss-defeated', {
      level,
      nextLevel: level + 1,
      hp,
      maxHp,
      phase: 'resolving',
      generation,
      contributors: crowd.getPublicContributors(),
    })
    emitState()
  }

  function beginLevel(next: number, timer = FRESH_CLOCK_SECONDS): void {
    enter('fight')
    generation += 1
    level = next
    maxHp = levelHp(readConfig().baseHp, level)
    hp = maxHp
    deadline = monotonicNow() + timer * 1000
    crowd.forgetRemainders()
    keepTicking()
    broadcast('boss-spawn', { level, maxHp, timer, phase: 'active', generation, presentation: 'active' })
    emitState()
  }

  function beginOutro(announce: (outro: BossOutro) => void): void {
    generation += 1
    enter('outro', OUTRO_DURATION_MS, () => {
      enter('hidden')
      emitState()
    })
    announce({ presentation: 'outro', outroStartedAt: stageStartedAt, outroDurationMs: OUTRO_DURATION_MS })
    emitState()
  }

  /** False while a run is visible. Whether the game is switched on is the caller's to ask. */
  function beginRun({ skipIntro = false } = {}): boolean {
    if (stage !== 'hidden') return false
    crowd = createCrowd(monotonicNow)
    likeQueue = []
    multiplier = multiplierFor(0)
    level = 1
    if (skipIntro) beginLevel(1)
    else {
      enter('intro', INTRO_TOTAL_MS, () => beginLevel(1))
      emitState()
    }
    return true
  }

  function stopRun(): boolean {
    if (stage === 'hidden') return false
    beginOutro(outro => broadcast('boss-stop', outro))
    return true
  }

  /** They count as things stand at the next tick. Those of nobody in particular hit too, and stand in no list. */
  function queueLikes(count: number, fighter?: Fighter): void {
    if (count <= 0 || !readConfig().enabled) return
    likeQueue.push({ fighter, count })
    crowd.countLikes(count)
    keepTicking()
  }

  function registerGift({ repeatCount = 1, diamondCount, giftName, ...fighter }: BossGift): void {
    if (STAGES[stage].presentation !== 'active') return
    const { enabled, giftMultiplierEnabled } = readConfig()
    if (!enabled) return
    const { activeMultiplier, source, tier } = multiplier
    const earned = multiplierFor(multiplier.coinsTotal + diamondCount, giftName)
    const isRaised = giftMultiplierEnabled && earned.tier !== tier
    multiplier = isRaised ? earned : { ...earned, activeMultiplier, source }
    if (isRaised) broadcast('boss-multiplier', { ...multiplier, username: fighter.username })
    crowd.credit(fighter, { gifts: repeatCount })
    dirtyState = true
  }

  function runTest(act: () => void): BossPublicState {
    if (!readConfig().enabled) return getState()
    beginRun({ skipIntro: true })
    act()
    return emitState()
  }

  return {
    getState,
    beginRun,
    stopRun,
    queueLikes,
    registerGift,

    canStartBossRun: () =>
      readConfig().enabled ? { can: true } : { can: false, reason: 'Boss Battle is disabled.' },

    skipLevel(): void {
      if (STAGES[stage].presentation === 'active') beginLevel(level + 1)
    },

    /** After a save. */
    configure(): void {
      if (!readConfig().enabled) stopRun()
      emitState()
    },

    runTestHit: () =>
      runTest(() => {
        queueLikes(readConfig().threshold, TEST_FIGHTER)
        processQueuedLikes()
      }),

    runTestGift: () => runTest(() => registerGift(TEST_GIFT)),

    /** As the process exits; tells nobody. */
    close(): void {
      enter('hidden')
      generation += 1
      clearTimeout(tickTimer)
      tickTimer = undefined
    },
  }
}
