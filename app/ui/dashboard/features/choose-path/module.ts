import { enabledOf } from '../../frame/cards/card.ts'
import type { DashboardModule } from '../../frame/module.ts'
import { ChoosePathControls } from './controls.tsx'
import { handleAudio, settings } from './sound.ts'
import { poll, takeState } from './state.ts'

export const choosePath: DashboardModule = {
  cards: [
    {
      id: 'choose-path',
      order: 10,
      name: 'Choose Your Path',
      description:
        'Chat has 30 seconds to choose the left or right door, then Zintra reveals a random Vivorovar level.',
      path: '/choose-your-path',
      preview: { query: '?preview=1', shape: { width: 1080, height: 1080 }, label: 'Preview · 1080 × 1080' },
      toggle: { ...enabledOf('choosePathOverlay'), failed: 'Could not save Choose Your Path settings.' },
      customize: false,
      Controls: ChoosePathControls,
    },
  ],
  settings: [settings],
  events: { 'choose-path-state': takeState, 'choose-path-audio': handleAudio },
  onConnect: poll,
}
