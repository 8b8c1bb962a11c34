import { dirname, join } from 'node:path'
import type { BuildInfo } from '#contracts/bridge.ts'
import { backendFetch } from '#core/backend-fetch.ts'
import { createNews } from '#core/news/news.ts'
import { APP_DIR } from '#core/paths.ts'
import type { RankLookups } from '#core/ranks/lookup.ts'
import { settings } from '#core/settings/store.ts'
import { app, dialog } from '#desktop/index.ts'
import type { Engines } from '#server/engines.ts'
import { readBuildInfo } from '../installation/build-info.ts'
import { IS_PACKAGED } from '../installation/installed-build.ts'
import type { TikTokLogin } from '../tiktok/login/login.ts'
import { startUpdates } from '../updates/updates.ts'
import { acceptTerms } from '../windows/consent-gate.ts'
import { openCustomize } from '../windows/customize-windows.ts'
import { getDashboard } from '../windows/dashboard-window.ts'
import { createReportSaver } from './diagnostic-report.ts'
import { openAllowedExternal } from './external-links.ts'
import { createGiftArtSaver } from './gift-art.ts'
import type { BridgeHandlers } from './register.ts'
import { createStatsSaver } from './stats-export.ts'

const SOURCE_ROOT = dirname(APP_DIR)

export interface Installation {
  engines: Engines
  machineId: string
  restartOverlayHost(): void
  tiktokLogin: TikTokLogin
  rankLookups: RankLookups
  syncSoundboardShortcuts: BridgeHandlers['syncSoundboardShortcuts']
  lendKeys: BridgeHandlers['listenForHotkey']
}

/** What each method of the page bridge does. */
export function createBridgeHandlers({
  engines,
  machineId,
  restartOverlayHost,
  tiktokLogin,
  rankLookups,
  syncSoundboardShortcuts,
  lendKeys,
}: Installation): BridgeHandlers {
  const version = app.getVersion()
  let buildInfo: BuildInfo | undefined

  function getBuildInfo(): BuildInfo {
    const datedFile = IS_PACKAGED ? process.execPath : join(SOURCE_ROOT, 'package.json')
    buildInfo ??= readBuildInfo({ version, sourceRoot: SOURCE_ROOT, datedFile })
    return buildInfo
  }

  return {
    getMachineId: () => machineId,
    getAppVersion: () => version,
    getBuildInfo,
    ...startUpdates({ getBuildInfo, restartOverlayHost }),
    ...createNews({ fetch: backendFetch, installedVersion: version }),
    openExternal: (_caller, url) => openAllowedExternal(url),
    getConsent: () => settings.getSettings().consent,
    setConsent: (_caller, accepted) => acceptTerms(accepted),
    saveGiftArt: createGiftArtSaver({
      getGift: engines.catalog.getGift,
      dialog,
      downloadsFolder: app.getPath('downloads'),
    }),
    connectTikTok: () => tiktokLogin.openTikTokLoginWindow(),
    logoutTikTok: () => tiktokLogin.logoutTikTokLogin(),
    getTikTokStatus: () => tiktokLogin.getTikTokBridgeStatus(),
    saveDiagnosticReport: createReportSaver({
      reportText: engines.diagnostics.reportText,
      dialog,
      downloadsFolder: app.getPath('downloads'),
    }),
    saveStatsExport: createStatsSaver({
      analytics: engines.analytics,
      dialog,
      downloadsFolder: app.getPath('downloads'),
    }),
    runRankLookup: (_caller, lookup) => rankLookups.run(lookup),
    getRankLookupStatus: rankLookups.getStatus,
    syncSoundboardShortcuts,
    listenForHotkey: lendKeys,
    windowMinimize: caller => caller.minimize(),
    windowMaximize: caller => (caller.isMaximized() ? caller.unmaximize() : caller.maximize()),
    windowClose: caller => caller.close(),
    openCustomize: (_caller, overlayId) => openCustomize(overlayId, getDashboard()),
  }
}
