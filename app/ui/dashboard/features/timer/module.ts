import { enabledOf } from '../../frame/cards/card.ts'
import type { DashboardModule } from '../../frame/module.ts'
import { TimerControls } from './controls.tsx'
import { simulateMenu } from './simulate-menu.ts'
import { loadState, takeState } from './state.ts'

export const timer: DashboardModule = {
  cards: [
    {
      id: 'timer',
      order: 40,
      name: 'Timer',
      description: 'A countdown for your stream. Start it, pause it, or add and take away time right here.',
      path: '/timer',
      preview: { query: '?preview', shape: { width: 640, height: 360 } },
      toggle: { ...enabledOf('timerOverlay'), failed: 'Could not save Timer toggle' },
      simulate: simulateMenu,
      Controls: TimerControls,
    },
  ],
  events: { 'timer-state': takeState },
  onConnect: loadState,
}
