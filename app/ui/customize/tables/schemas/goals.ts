import type { PageSettings } from '#contracts/features/settings.ts'
import {
  canonicalGoalType,
  DEFAULT_GOALS,
  type GoalSettings,
  type GoalsOverlaySettings,
  goalsOverlayDefaults,
} from '#contracts/settings/goals-overlay.ts'
import type { OverlayPanelSettings } from '#contracts/settings/overlay-panel.ts'
import { plainOptions, position, theme } from '../rows.ts'
import { inSection, type Schema, SMALL_SOURCE } from '../schema.ts'

export const goals: Schema<GoalsOverlaySettings> = {
  label: 'Goals',
  ...inSection('goalsOverlay'),
  defaults: goalsOverlayDefaults,
  preview: { path: '/goals', ...SMALL_SOURCE, height: 560 },
  form: [{ title: 'Settings', controls: [theme, position] }],
}

/** `enabled` is the goal's own; the theme is that of all goals. */
type GoalDraft = Pick<GoalSettings, 'title' | 'target' | 'whenReached'> &
  Omit<OverlayPanelSettings, 'position'>

/** The stored list, and the row of it that counts for a goal: the last of its type, or a new one. */
function findRow({ goalsOverlay }: PageSettings, goal: GoalSettings) {
  const stored = Array.isArray(goalsOverlay?.goals) ? goalsOverlay.goals : []
  const row = stored.findLast(row => canonicalGoalType(row?.type || row?.id) === goal.type)
  return row ? { rows: stored, row } : { rows: [...stored, goal], row: goal }
}

/** The window of one goal, if there is a goal of this type. */
export function findGoalSchema(type: string | undefined): Schema<GoalDraft> | undefined {
  const goal = DEFAULT_GOALS.find(goal => goal.type === canonicalGoalType(type))
  if (!goal) return undefined
  return {
    label: goal.title,
    read(settings) {
      const { row } = findRow(settings, goal)
      return { ...goal, ...row, enabled: row.enabled !== false, theme: settings.goalsOverlay?.theme }
    },
    write({ theme, title, ...changes }, stored) {
      const { rows, row } = findRow(stored, goal)
      const edited = { ...row, ...changes, ...(title && { title }) }
      return { goalsOverlay: { theme, goals: rows.map(other => (other === row ? edited : other)) } }
    },
    defaults: { ...goal, enabled: true, theme: goalsOverlayDefaults.theme },
    preview: { path: `/goal-overlay/${type}?customize`, width: 760, height: 260 },
    form: [
      {
        title: 'Settings',
        controls: [
          { kind: 'text', path: 'title', label: 'Goal Title', half: true, hasNoDefault: true },
          { kind: 'number', path: 'target', label: 'Goal Amount', half: true, hasNoDefault: true, min: 1 },
          {
            kind: 'select',
            path: 'whenReached',
            label: 'When Reached',
            half: true,
            hasNoDefault: true,
            options: plainOptions('keep', 'increase', 'double', 'hide'),
          },
          theme,
        ],
      },
    ],
  }
}
