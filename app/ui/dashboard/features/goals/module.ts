import type { PageSettings } from '#contracts/features/settings.ts'
import { type GoalType, mergeGoals } from '#contracts/settings/goals-overlay.ts'
import type { CardMenu, OverlayCard } from '../../frame/cards/card.ts'
import type { DashboardModule } from '../../frame/module.ts'
import { GIFT_EVENTS, type SimulatedEvent } from '../../frame/simulate/catalog.ts'

const HEART_ME: SimulatedEvent = {
  type: 'gift',
  icon: '💗',
  label: 'Heart Me gift',
  hint: 'The gift this goal counts',
  coins: 1,
  giftName: 'Heart Me',
  giftId: 'heart-me',
}

interface GoalRow {
  name: string
  source: string
  simulate: CardMenu
}

/** In the order of their cards. */
const GOALS: Record<GoalType, GoalRow> = {
  follows: { name: 'Follows Goal', source: 'TikTok follow events', simulate: { lead: ['follow'] } },
  likes: { name: 'Likes Goal', source: 'TikTok like events', simulate: { lead: ['likes'] } },
  coins: { name: 'Coins Goal', source: 'finalized TikTok gift coin value', simulate: { lead: GIFT_EVENTS } },
  subs: { name: 'Subs Goal', source: 'TikTok subscription events', simulate: { lead: ['subscribe'] } },
  shares: { name: 'Shares Goal', source: 'TikTok share events', simulate: { lead: ['share'] } },
  'heart-mes': {
    name: 'Heart Me Goal',
    source: 'TikTok Heart Me gifts only',
    simulate: { lead: [], extras: () => [HEART_ME] },
  },
}

const BAR = { width: 760, height: 260, view: { x: 70, y: 20, width: 620, height: 220 } }
const SHAPES = {
  frost: BAR,
  bar: BAR,
  pill: { ...BAR, view: { x: 118, y: 37, width: 524, height: 186 } },
  arc: { width: 800, height: 600, view: { x: 130, y: 90, width: 540, height: 420 } },
}

const goalsOf = (settings: PageSettings) => mergeGoals(settings.goalsOverlay?.goals)

function goalCard(type: GoalType, order: number): OverlayCard {
  const { name, source, simulate } = GOALS[type]
  const goalOf = (settings: PageSettings) => goalsOf(settings).find(goal => goal.type === type)!
  const presetOf = (settings: PageSettings) => goalOf(settings).style?.preset || settings.goalOverlay?.preset
  return {
    id: `goal-${type}`,
    panel: 'goaloverlays',
    order,
    name,
    description: `Live progress from ${source}.`,
    path: `/goal-overlay/${type}`,
    preview: { query: '?preview', shape: settings => SHAPES[presetOf(settings)] ?? BAR },
    toggle: {
      read: settings => goalOf(settings).enabled !== false,
      // A list is replaced, not merged, so all six are sent.
      patch: (enabled, settings) => ({
        goalsOverlay: {
          goals: goalsOf(settings).map(goal => (goal.type === type ? { ...goal, enabled } : goal)),
        },
      }),
    },
    customize: `goal-overlay:${type}`,
    simulate,
  }
}

export const goals: DashboardModule = { cards: (Object.keys(GOALS) as GoalType[]).map(goalCard) }
