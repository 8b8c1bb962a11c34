import { setBackendFetchImpl, setPackagedBuild } from '../core/backend-fetch.ts'
import { settings } from '../core/settings/store.ts'
import { start } from '../server/index.ts'
import { createBridgeHandlers } from './bridge/handlers.ts'
import { registerBridge } from './bridge/register.ts'
import { app, nativeTheme, net, safeStorage, session } from './desktop/index.ts'
import { IS_PACKAGED } from './installation/installed-build.ts'
import { getMachineId } from './installation/machine-id.ts'
import { startOverlayHost } from './installation/overlay-host-process.ts'
import { systemStorage } from './installation/system-storage.ts'
import { createTikTokShell } from './tiktok/tiktok-shell.ts'
import { hasAcceptedTerms } from './windows/consent.ts'
import { openConsentGate } from './windows/consent-gate.ts'
import {
  getDashboard,
  openDashboard,
  revealDashboard,
  tellOfNewDatabase,
} from './windows/dashboard-window.ts'
import { connectPageWindows } from './windows/page-window.ts'

/** From the lock to the dashboard. Each step needs what the ones above it have done. */
async function startUp(): Promise<void> {
  await app.whenReady()
  nativeTheme.themeSource = 'light'
  settings.setProtectedStorage(safeStorage.isEncryptionAvailable() ? systemStorage : undefined)
  setPackagedBuild(IS_PACKAGED)
  setBackendFetchImpl(net.fetch as typeof fetch)
  const machineId = getMachineId(app.getPath('userData'))

  // There is no live connection yet that a sign-in could restart.
  const tiktok = createTikTokShell(() => {})
  // Beside the start and not before it: the dashboard waits for no browser but its own.
  tiktok.login.captureTikTokBridgeAtBoot()
  tiktok.login.startTikTokCaptureInterval()

  // What an older version of a page left behind must be gone when the first one loads.
  const [{ engines, port }] = await Promise.all([start(), session.defaultSession.clearCache()])
  engines.diagnostics.configure(app.getPath('userData'))
  if (settings.getSettings().overlayHost.enabled) startOverlayHost(port)

  if (engines.database.damagedCopy) tellOfNewDatabase()
  connectPageWindows(port)
  registerBridge(createBridgeHandlers({ engines, machineId, tiktokLogin: tiktok.login }))
  openDashboard()
  if (!hasAcceptedTerms()) openConsentGate()

  // The application can be without a window: on macOS after it was closed, elsewhere after its browser has crashed.
  app.on('activate', () => {
    if (!getDashboard()) openDashboard()
  })
  app.on('second-instance', () => {
    if (!getDashboard()) openDashboard()
    else if (hasAcceptedTerms()) revealDashboard()
    else openConsentGate()
  })
}

export function runApplication(): Promise<void> {
  app.on('window-all-closed', () => {
    if (process.platform !== 'darwin') app.quit()
  })
  return startUp()
}
