import { type GoalOverlaySettings, styleOf } from '#contracts/settings/goal-overlay.ts'
import { type GoalSettings, mergeGoals, readWhenReached } from '#contracts/settings/goals-overlay.ts'
import { DEFAULT_CONFIG, normalizeConfig } from '#overlay/shared/goal/config.ts'
import type { DraftSource } from '../../shared/customize/editing.ts'

export interface GoalDraft extends GoalOverlaySettings {
  goalWhenReached: GoalSettings['whenReached']
  baselineFromFollowerTotal: { enabled: boolean }
  /** Stands in while the title's box is empty. */
  storedTitle: string
}

const draftOf = (config: GoalOverlaySettings): GoalDraft => ({
  ...config,
  goalWhenReached: 'keep',
  baselineFromFollowerTotal: { enabled: false },
  storedTitle: config.title,
})

export const configOf = (draft: GoalDraft) =>
  normalizeConfig({ ...draft, title: draft.title.trim() ? draft.title : draft.storedTitle })

/** The look of every goal that has none of its own. */
export const baseLook: DraftSource<GoalDraft> = {
  defaults: draftOf(DEFAULT_CONFIG),
  read: settings => draftOf(normalizeConfig(settings.goalOverlay)),
  write: draft => ({ goalOverlay: configOf(draft) }),
}

/** A list is replaced, not merged, so all six goals are sent: the others as they are stored. */
function mergeTypedGoal(stored: unknown, type: GoalSettings['type'], draft: GoalDraft): GoalSettings[] {
  const config = configOf(draft)
  const edit = (goal: GoalSettings): GoalSettings => ({
    ...goal,
    title: config.title,
    target: config.goal,
    whenReached: draft.goalWhenReached,
    baselineFromFollowerTotal: { ...goal.baselineFromFollowerTotal, ...draft.baselineFromFollowerTotal },
    style: styleOf(config),
  })
  return mergeGoals(stored).map(goal => (goal.type === type ? edit(goal) : goal))
}

/** One goal with its own look, given as its default. */
export function typedGoal(usual: GoalSettings): DraftSource<GoalDraft> {
  function draftOfGoal(goal: GoalSettings, look: object): GoalDraft {
    const own = { title: goal.title || usual.title, goal: goal.target || usual.target }
    return {
      ...draftOf(normalizeConfig({ ...look, ...goal.style, ...own })),
      goalWhenReached: readWhenReached(goal.whenReached) ?? usual.whenReached,
      baselineFromFollowerTotal: {
        enabled: goal.type === 'follows' && goal.baselineFromFollowerTotal?.enabled === true,
      },
    }
  }
  return {
    defaults: draftOfGoal(usual, DEFAULT_CONFIG),
    read({ goalsOverlay, goalOverlay }) {
      const stored = mergeGoals(goalsOverlay?.goals).find(goal => goal.type === usual.type)!
      return draftOfGoal(stored, goalOverlay)
    },
    write: (draft, { goalsOverlay }) => ({
      goalsOverlay: { goals: mergeTypedGoal(goalsOverlay?.goals, usual.type, draft) },
    }),
  }
}
