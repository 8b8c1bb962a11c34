import type { DashboardModule } from '../../frame/module.ts'
import { ConnectionCard } from './connection-card.tsx'
import { username } from './username.tsx'

export const tiktok: DashboardModule = {
  sections: [{ place: 'home/side', View: ConnectionCard }],
  settings: [username],
}
