import type { BuildInfo, PublicUpdateStatus } from '#contracts/bridge.ts'
import type { UpdateStatus } from '#contracts/features/updates.ts'
import { isPlaceholder, UPDATE_FEED_URL } from '#contracts/maker-addresses.ts'
import { completeClock } from '#core/clock.ts'
import { app, type BrowserWindow } from '#desktop/index.ts'
import { push, pushToAll } from '../bridge/push.ts'
import { IS_PACKAGED } from '../installation/installed-build.ts'
import { leaveDashboard, revealDashboard } from '../windows/dashboard-window.ts'
import { stopOverlayHostForUpdate } from './stop-overlay-host.ts'
import { createUpdater } from './updater.ts'

const UPDATE_CHECK_DELAY_MS = 8000

interface UpdatesOptions {
  getBuildInfo(): BuildInfo
  restartOverlayHost(): void
}

/** Joins the updater to the application and plans the check after the launch. Answers its share of the bridge. */
export function startUpdates({ getBuildInfo, restartOverlayHost }: UpdatesOptions) {
  const hasFeed = !isPlaceholder(UPDATE_FEED_URL)
  const publicUpdateStatus = (status: UpdateStatus): PublicUpdateStatus => ({
    ...status,
    currentVersion: app.getVersion(),
    buildInfo: getBuildInfo(),
  })

  async function install(startInstaller: () => Promise<void>): Promise<void> {
    const wasHostStopped = stopOverlayHostForUpdate()
    try {
      await startInstaller()
    } catch (error) {
      if (wasHostStopped) restartOverlayHost()
      throw error
    }
    app.quit()
  }

  const updater = createUpdater({
    isPackaged: IS_PACKAGED,
    clock: completeClock(),
    async loadClient() {
      if (!hasFeed) throw new Error('This build has no update feed.')
      const { UpdateClient } = await import('./update-client.ts')
      return new UpdateClient()
    },
    onStatus: status => pushToAll('onUpdateStatus', publicUpdateStatus(status)),
    revealDashboard,
    handOver: startInstaller => leaveDashboard(() => install(startInstaller)),
  })
  if (IS_PACKAGED && hasFeed) setTimeout(updater.checkForUpdates, UPDATE_CHECK_DELAY_MS).unref()

  const getUpdateStatus = () => publicUpdateStatus(updater.getStatus())
  return {
    getUpdateStatus,
    updateRendererReady(caller: BrowserWindow) {
      push(caller, 'onUpdateStatus', getUpdateStatus())
      updater.showUpdatePromptWindow()
      return getUpdateStatus()
    },
    checkForUpdates: () => updater.checkForUpdates().then(publicUpdateStatus),
    downloadAndApplyUpdate: () => updater.downloadAndApplyUpdate().then(publicUpdateStatus),
  }
}
