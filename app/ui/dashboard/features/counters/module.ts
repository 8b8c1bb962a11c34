import { enabledOf } from '../../frame/cards/card.ts'
import type { DashboardModule } from '../../frame/module.ts'
import { CounterButtons, WinLossButtons } from './manual-buttons.tsx'

/** The page shrinks to its source by itself, so all of the source is shown. */
const preview = { query: '?preview', shape: { width: 760, height: 480 } }

export const counters: DashboardModule = {
  cards: [
    {
      id: 'counter',
      order: 80,
      name: 'Counter',
      description: 'A number you count up and down with hotkeys. Name it anything: deaths, rage quits, wins.',
      path: '/counter',
      preview,
      toggle: enabledOf('counterOverlay'),
      Controls: CounterButtons,
    },
    {
      id: 'win-loss',
      order: 90,
      name: 'Win/Loss',
      description: 'Wins and losses you add with hotkeys, with win rate, form and streaks.',
      path: '/win-loss',
      preview,
      toggle: enabledOf('winLossOverlay'),
      Controls: WinLossButtons,
    },
  ],
}
