import { render } from 'preact'
import './dashboard.css'
import { bossActivity } from './boss-activity.ts'
import { Dashboard } from './dashboard.tsx'
import { hideLaunchLoader, personalizeLaunchLoader, waitForWindowLoadOrTimeout } from './launch-loader.ts'
import { listenToServer } from './live-events.ts'
import { loadSettings } from './load-settings.ts'
import type { DashboardModule } from './module.ts'
import { hangNewStickers } from './new-stickers.ts'
import { createSaveLifecycle, type SaveLifecycle } from './save-lifecycle.ts'
import { tiktokUsername } from './tiktok-username.tsx'

declare global {
  interface Window {
    /** The core process calls this before it closes the window. */
    dashboardSaveLifecycle: SaveLifecycle
  }
}

/** The features that load settings, save by themselves or listen to the server. A new one adds its line. */
const modules: readonly DashboardModule[] = [tiktokUsername, bossActivity]

/** The loader's little show runs at least this long, however quick the rest is. */
const LOADER_MS = 5000

window.dashboardSaveLifecycle = createSaveLifecycle(modules)

personalizeLaunchLoader()
render(
  <Dashboard onOpenPanel={item => item.reloadsSettings && loadSettings(modules)} />,
  document.getElementById('dashboard')!,
)
hangNewStickers()
listenToServer(modules)

const loaderShown = new Promise(resolve => setTimeout(resolve, LOADER_MS))
Promise.all([loadSettings(modules), waitForWindowLoadOrTimeout(), loaderShown]).then(hideLaunchLoader)
