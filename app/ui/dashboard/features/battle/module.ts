import { addLog, type LogType } from '../../frame/activity/activity-log.tsx'
import { enabledOf } from '../../frame/cards/card.ts'
import type { DashboardModule } from '../../frame/module.ts'
import { BattleSetup, BattlesPanel, PlacementButton } from './panel.tsx'
import { BattleStatus, pollStatus, showIdle } from './status.tsx'

function note(message: string, type?: LogType): void {
  addLog(message, type)
  void pollStatus()
}

export const battle: DashboardModule = {
  panels: { chatbattle: BattlesPanel },
  cards: [
    {
      id: 'battle',
      panel: 'chatbattle',
      order: 10,
      name: 'Chat Battles',
      description: 'A knockout tournament that viewers join from chat, with live commentary.',
      path: '/battle',
      preview: {
        query: '?customize',
        shape: settings => ({ width: 1080, height: settings.battleOverlay.overlayHeight }),
        label: 'Preview: demo loop',
      },
      toggle: {
        ...enabledOf('battleOverlay'),
        saved: isOn => `Chat Battle ${isOn ? 'enabled' : 'disabled'}`,
        failed: 'Could not save Chat Battle toggle',
      },
      Status: BattleStatus,
      Actions: PlacementButton,
      Beside: BattleSetup,
    },
  ],
  events: {
    'battle-line': ({ line }) => note(line, 'battle'),
    'battle-join': ({ username, position }) => note(`⚔️ ${username} joined the arena (#${position})`),
    'battle-start': () => note('⚔️ Battle started!', 'battle'),
    'battle-end': () => note('🏆 Battle ended', 'battle'),
    'battle-cancel'() {
      addLog('Battle cancelled')
      showIdle()
    },
  },
}
