import { addLog } from '../../frame/activity/activity-log.tsx'
import type { DashboardModule } from '../../frame/module.ts'

export const boss: DashboardModule = {
  events: {
    'boss-hit': ({ username, damage }) =>
      addLog(`💥 ${username || 'Chat'} dealt ${damage} boss damage`, 'battle'),
    'boss-defeated': ({ level }) => addLog(`👑 Boss level ${level} defeated`, 'battle'),
  },
}
