import type { FollowsBaseline, GoalView, SessionCounters } from '#contracts/engagement.ts'
import { isRecord, type JsonRecord, readNumber, textOf } from '#contracts/readers.ts'
import {
  DEFAULT_GOALS,
  type GoalType,
  mergeGoals,
  readWhenReached,
} from '#contracts/settings/goals-overlay.ts'

const COUNTERS: Record<GoalType, keyof SessionCounters> = {
  likes: 'likes',
  follows: 'follows',
  coins: 'coins',
  subs: 'subscribers',
  shares: 'shares',
  'heart-mes': 'heartMes',
}

/** A configured goal with every field in place. */
export type Goal = Omit<GoalView, keyof Progress>

type Progress = Pick<
  GoalView,
  | 'current'
  | 'sessionCurrent'
  | 'baseline'
  | 'baselineSource'
  | 'baselineUpdatedAt'
  | 'baselineStatus'
  | 'target'
  | 'percent'
  | 'reached'
  | 'reachedLevel'
  | 'hidden'
>

/** The six goals in their fixed order. The settings keep these rows as the pages sent them, in any shape. */
export function normalizeGoals(configured: unknown, fallbackStyle: unknown): Goal[] {
  const rows = mergeGoals(configured)
  return DEFAULT_GOALS.map(({ type, ...defaults }, index) => {
    const row: JsonRecord = { ...rows[index] }
    const baseline = row.baselineFromFollowerTotal
    return {
      ...row,
      id: type,
      type,
      title: textOf(row.title) || defaults.title,
      baseTarget: Math.max(1, readNumber(row.target || defaults.target) ?? 1),
      whenReached: readWhenReached(row.whenReached) ?? defaults.whenReached,
      enabled: row.enabled !== false,
      baselineFromFollowerTotal: {
        enabled: type === 'follows' && isRecord(baseline) && baseline.enabled === true,
      },
      style: isRecord(row.style) ? row.style : isRecord(fallbackStyle) ? fallbackStyle : null,
    }
  })
}

/** How often the goal was reached. */
function levelOf(progress: number, { baseTarget, whenReached }: Goal): number {
  if (progress < baseTarget) return 0
  if (whenReached === 'increase') return Math.floor(progress / baseTarget)
  if (whenReached === 'double') return Math.floor(Math.log2(progress / baseTarget)) + 1
  return 1
}

/** What is to be reached next. */
function targetAt(level: number, { baseTarget, whenReached }: Goal): number {
  if (whenReached === 'increase') return baseTarget * (level + 1)
  if (whenReached === 'double') return baseTarget * 2 ** level
  return baseTarget
}

/**
 * The follower baseline lifts count and target alike: the goal stays as far away as it was, only its numbers are
 * those of the account.
 */
export function computeGoals(goals: Goal[], counters: SessionCounters, follows: FollowsBaseline): GoalView[] {
  return goals.map(goal => {
    const sessionCurrent = counters[COUNTERS[goal.type]]
    const countsAllFollowers = goal.baselineFromFollowerTotal.enabled
    const baseline = countsAllFollowers ? follows.value : 0
    const reachedLevel = levelOf(sessionCurrent, goal)
    const current = baseline + sessionCurrent
    const target = baseline + targetAt(reachedLevel, goal)
    return {
      ...goal,
      current,
      sessionCurrent,
      baseline,
      baselineSource: baseline > 0 ? follows.source : null,
      baselineUpdatedAt: baseline > 0 ? follows.updatedAt : null,
      baselineStatus: countsAllFollowers ? follows.status : 'disabled',
      target,
      // Rounded down, so that no goal reads 100 before it is reached.
      percent: Math.min(100, Math.floor((current * 100) / target)),
      reached: reachedLevel > 0,
      reachedLevel,
      hidden: goal.whenReached === 'hide' && reachedLevel > 0,
    }
  })
}
