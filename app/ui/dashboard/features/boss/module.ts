import { addLog } from '../../frame/activity/activity-log.tsx'
import { enabledOf } from '../../frame/cards/card.ts'
import type { DashboardModule } from '../../frame/module.ts'
import { BossControls, BossSetup, bossSettings, isPreviewMuted, TestHit } from './controls.tsx'

export const boss: DashboardModule = {
  cards: [
    {
      id: 'boss',
      panel: 'chatbattle',
      order: 20,
      name: 'Boss Battle',
      description: 'Viewers bring a boss down with their likes before the clock runs out.',
      path: '/boss',
      preview: {
        query: '?preview',
        // From above the page, so that the label doesn't cover the level.
        shape: { width: 360, height: 780, view: { x: 0, y: -24, width: 360, height: 764 } },
        label: 'Preview: live boss state or demo loop',
        onLoad() {
          // As every page that has just loaded is.
          isPreviewMuted.value = true
        },
      },
      toggle: { ...enabledOf('bossOverlay'), saved: () => undefined, failed: 'Save failed' },
      Controls: BossControls,
      Actions: TestHit,
      Beside: BossSetup,
    },
  ],
  settings: [bossSettings],
  events: {
    'boss-hit': ({ username, damage }) =>
      addLog(`💥 ${username || 'Chat'} dealt ${damage} boss damage`, 'battle'),
    'boss-defeated': ({ level }) => addLog(`👑 Boss level ${level} defeated`, 'battle'),
  },
}
