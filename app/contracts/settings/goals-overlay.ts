import { aliasReader } from '../aliases.ts'
import { isRecord, type JsonRecord } from '../readers.ts'
import { type GoalStyle, goalOverlayDefaults, styleOf } from './goal-overlay.ts'
import type { OverlayPanelSettings } from './overlay-panel.ts'

/** The goals there are, in the order of every list. */
const GOALS = [
  { id: 'likes', type: 'likes', title: 'Like Goal', target: 5000, whenReached: 'increase' },
  { id: 'follows', type: 'follows', title: 'Follower Goal', target: 30, whenReached: 'increase' },
  { id: 'coins', type: 'coins', title: 'Earned Coins Goal', target: 500, whenReached: 'increase' },
  { id: 'subs', type: 'subs', title: 'Subscriber Goal', target: 10, whenReached: 'keep' },
  { id: 'shares', type: 'shares', title: 'Share Goal', target: 50, whenReached: 'keep' },
  { id: 'heart-mes', type: 'heart-mes', title: 'Heart Me Goal', target: 25, whenReached: 'keep' },
] as const

export type GoalType = (typeof GOALS)[number]['type']

export interface GoalSettings {
  /** Equal to the type. */
  id: GoalType
  type: GoalType
  title: string
  target: number
  whenReached: 'keep' | 'increase' | 'double' | 'hide'
  /** Absent counts as on. */
  enabled?: boolean
  /** The follower goal only: count from all followers, not from those of this session. */
  baselineFromFollowerTotal?: { enabled: boolean }
  /** Absent: the look of the section `goalOverlay`. */
  style?: GoalStyle
}

export interface GoalsOverlaySettings extends OverlayPanelSettings {
  goals: GoalSettings[]
}

export const DEFAULT_GOALS: readonly GoalSettings[] = GOALS

/** Older settings files call the subscriber goal by its long name. */
export function canonicalGoalType(type: unknown): unknown {
  return type === 'subscribers' ? 'subs' : type
}

/** Also in the words of older settings files. */
export const readWhenReached = aliasReader<GoalSettings['whenReached']>({
  keep: ['stop', 'keep at target'],
  increase: ['increase goal', 'increase-goal'],
  double: ['double goal', 'double-goal'],
  hide: ['hide after reached', 'hide overlay', 'hide-overlay'],
})

/** Always the six goals in their order, each with whatever is stored for it laid over its default, unchecked. */
export function mergeGoals(stored: unknown): GoalSettings[] {
  const saved = new Map<unknown, JsonRecord>()
  for (const row of Array.isArray(stored) ? stored : []) {
    if (isRecord(row)) saved.set(canonicalGoalType(row.type || row.id), row)
  }
  return DEFAULT_GOALS.map(goal => ({ ...goal, ...saved.get(goal.type), id: goal.id, type: goal.type }))
}

const style: GoalStyle = { ...styleOf(goalOverlayDefaults), font: 'nunito' }

export const goalsOverlayDefaults: GoalsOverlaySettings = {
  enabled: true,
  theme: 'esports',
  position: 'center',
  goals: DEFAULT_GOALS.map(goal => ({
    ...goal,
    ...(goal.type === 'follows' && { baselineFromFollowerTotal: { enabled: false } }),
    style,
  })),
}
