import { render } from 'preact'
import './frame/dashboard.css'
import { bossActivity } from './features/boss/activity.ts'
import { tiktokUsername } from './features/tiktok/username.tsx'
import { Dashboard } from './frame/dashboard.tsx'
import {
  hideLaunchLoader,
  personalizeLaunchLoader,
  waitForWindowLoadOrTimeout,
} from './frame/launch-loader.ts'
import { listenToServer } from './frame/live-events.ts'
import type { DashboardModule } from './frame/module.ts'
import { hangNewStickers } from './frame/new-stickers.ts'
import { loadSettings } from './frame/saving/load-settings.ts'
import { createSaveLifecycle, type SaveLifecycle } from './frame/saving/save-lifecycle.ts'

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
