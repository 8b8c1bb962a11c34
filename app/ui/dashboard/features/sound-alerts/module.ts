import type { DashboardModule } from '../../frame/module.ts'
import { followLibrary } from '../sound-library/library.ts'
import { countAlertsWith, player, rulesHooks } from './rules.ts'
import { SoundAlertsPanel } from './sound-alerts.tsx'

export const soundAlerts: DashboardModule = {
  sections: [{ place: 'chattools/sounds', View: SoundAlertsPanel }],
  settings: [followLibrary(rulesHooks, 'alert', countAlertsWith)],
  events: { 'engagement-event': player.handleEngagementEvent },
  onSessionReset: player.resetSession,
}
