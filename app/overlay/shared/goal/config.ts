import type { EngagementState, GoalView } from '#contracts/engagement.ts'
import { resolveFont } from '#contracts/fonts.ts'
import { clamp, isRecord } from '#contracts/readers.ts'
import {
  GOAL_RANGES,
  GOAL_TITLE_MAX,
  type GoalOverlaySettings,
  normalizeGoalOverlayConfig,
} from '#contracts/settings/goal-overlay.ts'
import { canonicalGoalType } from '#contracts/settings/goals-overlay.ts'

/** A look with its numbers, and what the server knows of the goal, if it knows it. */
export interface GoalWidgetConfig extends GoalOverlaySettings {
  hidden?: boolean
  reached?: boolean
  reachedLevel?: number
  runtimeWhenReached?: GoalView['whenReached']
}

type GoalState = Pick<EngagementState, 'goals' | 'counters'>

/** A goal's own style is stored unchecked. Unlike in a saved section, what is no number becomes the least allowed. */
export function normalizeConfig(value: unknown): GoalOverlaySettings {
  const input = isRecord(value) ? { ...value } : {}
  for (const [key, [min, max]] of Object.entries(GOAL_RANGES)) {
    if (input[key] !== undefined) input[key] = clamp(input[key], min, max)
  }
  if (input.font !== undefined) input.font = resolveFont(input.font).id
  return normalizeGoalOverlayConfig(input)
}

export const DEFAULT_CONFIG = normalizeConfig({})

export function findRuntimeGoal(state: GoalState | undefined, type: string): GoalView | undefined {
  return state?.goals.find(goal => goal.type === canonicalGoalType(type))
}

/** What the look's own rule makes of a count, for a goal that the server does not compute. */
function countedGoal({ goal, whenReached }: GoalOverlaySettings, count: number) {
  if (whenReached === 'Stop') return { goal, current: Math.min(count, goal) }
  if (whenReached === 'Reset') return { goal, current: count % goal }
  return { goal: goal * (Math.floor(count / goal) + 1), current: count }
}

/** Without a state, the count is the look's own. */
export function resolveRuntimeConfig(
  base: GoalOverlaySettings,
  state: GoalState | undefined,
  type: string,
): GoalWidgetConfig {
  const view = findRuntimeGoal(state, type)
  if (!view) {
    const count = state ? Number(state.counters[type as keyof GoalState['counters']]) || 0 : base.current
    return { ...base, ...countedGoal(base, count) }
  }
  const goal = clamp(view.target, ...GOAL_RANGES.goal)
  return {
    ...normalizeConfig({ ...base, ...view.style }),
    title: view.title.slice(0, GOAL_TITLE_MAX),
    goal,
    current: clamp(view.current, 0, goal),
    hidden: view.hidden,
    reached: view.reached,
    reachedLevel: view.reachedLevel,
    runtimeWhenReached: view.whenReached,
  }
}

/** From 0 to 100. Multiplied first: 29 / 100 * 100 falls short of 29. */
export function progressPercent({ current, goal }: GoalOverlaySettings): number {
  return Math.min(100, (current * 100) / goal)
}
