import { app, type BrowserWindow, globalShortcut } from '#desktop/index.ts'
import type { Engines } from '#server/engines.ts'
import { push } from '../bridge/push.ts'
import { dashboardEvents, getDashboard } from '../windows/dashboard-window.ts'
import type { LendKeys } from './register.ts'
import { createSoundboardShortcuts } from './soundboard-shortcuts.ts'

/**
 * Pads sound in the dashboard, so their keys are held only at its request and while it is open. Answers the handler
 * of that request, which waits its turn behind the other features' keys.
 */
export function connectSoundboardKeys({ settings }: Pick<Engines, 'settings'>, otherKeys: Promise<LendKeys>) {
  const pads = createSoundboardShortcuts({
    shortcuts: globalShortcut,
    getSettings: settings.getSettings,
    pushPad: index => push(getDashboard(), 'onSoundboardTrigger', index),
  })
  dashboardEvents.on('closed', pads.release)
  app.on('will-quit', pads.release)

  return async function handleSync(caller: BrowserWindow, paused: boolean) {
    const lend = await otherKeys
    if (caller !== getDashboard()) return null
    lend(caller, paused === true)
    return pads.sync(paused === true)
  }
}
