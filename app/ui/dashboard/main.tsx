import { render } from 'preact'
import { wakeAudio } from '#overlay/shared/wake-audio.ts'
import './frame/dashboard.css'
import { Dashboard } from './frame/dashboard.tsx'
import {
  hideLaunchLoader,
  personalizeLaunchLoader,
  waitForPaintOrTimeout,
  waitForWindowLoadOrTimeout,
} from './frame/launch-loader.ts'
import { listenToServer } from './frame/live-events.ts'
import { navItems } from './frame/navigation.ts'
import { hangNewStickers } from './frame/new-stickers.ts'
import { loadSettings } from './frame/saving/load-settings.ts'
import { watchOpenWords } from './frame/saving/open-word.ts'
import { createSaveLifecycle, type SaveLifecycle } from './frame/saving/save-lifecycle.ts'
import { opened } from './frame/shown.ts'
import { modules } from './modules.ts'

declare global {
  interface Window {
    /** The core process calls this before it closes the window. */
    dashboardSaveLifecycle: SaveLifecycle
  }
}

/** The loader's little show runs at least this long, however quick the rest is. */
const LOADER_MS = 5000

const settingsHooks = modules.flatMap(module => module.settings ?? [])
window.dashboardSaveLifecycle = createSaveLifecycle(modules)
watchOpenWords()

function buildDashboard(): Promise<unknown> {
  render(<Dashboard modules={modules} />, document.getElementById('dashboard')!)
  hangNewStickers()
  listenToServer(modules)
  void wakeAudio()
  opened.subscribe(({ panel }) => {
    if (navItems.some(item => item.panel === panel && item.reloadsSettings)) void loadSettings(settingsHooks)
  })
  return loadSettings(settingsHooks)
}

personalizeLaunchLoader()
// The window waits for the load event, and building all panels takes half a second: that happens behind the loader.
const built = waitForWindowLoadOrTimeout()
  .then(() => waitForPaintOrTimeout())
  .then(buildDashboard)
const loaderShown = new Promise(resolve => setTimeout(resolve, LOADER_MS))
void Promise.all([built, loaderShown]).then(hideLaunchLoader)
