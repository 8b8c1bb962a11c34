import type { DashboardModule } from '../../frame/module.ts'
import { CheckCard } from './check/check-card.tsx'
import { ConnectionCard } from './connection-card.tsx'
import { watchLogin } from './login-buttons.tsx'
import { PlatformsCard } from './platforms-card.tsx'
import { handlePlatformStatus, loadSetup } from './status.ts'
import { usernameSettings } from './username.tsx'

void watchLogin()
// What the first status means hangs on it.
void loadSetup()

export const tiktok: DashboardModule = {
  sections: [
    { place: 'home/side', View: ConnectionCard },
    { place: 'settings', order: -1, View: PlatformsCard },
    { place: 'settings', order: 100, View: CheckCard },
  ],
  settings: [usernameSettings],
  events: { 'platform-status': handlePlatformStatus },
  onConnect: loadSetup,
}
