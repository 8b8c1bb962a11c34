import type { Server as Listener } from 'node:net'
import { OVERLAY_HOST_NAME } from '#contracts/overlay-address.ts'
import { ANALYTICS_DB_PATH } from '#core/analytics/analytics.ts'
import { backendFetch, isBackendConfigured } from '#core/backend-fetch.ts'
import { DB_PATH } from '#core/database/database.ts'
import { DATA_ROOT } from '#core/paths.ts'
import { settings } from '#core/settings/store.ts'
import { fetchAvailableGifts, fetchGiftsWithoutKey } from '#platforms/tiktok/available-gifts.ts'
import { readAccount } from '#platforms/tiktok/connection/account.ts'
import { createEngines, type Engines, type World } from './engines.ts'
import { readPort } from './http/port.ts'
import { createLocalServer } from './local-server.ts'

/**
 * Runs everything behind the pages, and answers the engines with the port in use and what listens on it. Called once a
 * process. The caller then joins the live room, with `engines.tiktok.connect()`.
 */
export async function start(
  desktop: Pick<World, 'shell' | 'machineId' | 'encodeAnalyticsThumbnail'> = {},
): Promise<{ engines: Engines; port: number; listeners: Listener[] }> {
  /** The one that the connection would use: no client shares its key with another. */
  async function signApiKey(): Promise<string> {
    const { manualKey, openId, username } = readAccount(settings.getSettings())
    if (manualKey || !openId) return manualKey
    const request = { tiktokOpenId: openId, tiktokUsername: username }
    return (await engines.tiktok.getSignApiKeyForDiagnostics(request)) ?? ''
  }

  async function fetchGifts(username: string): Promise<unknown> {
    const { manualKey, session } = readAccount(settings.getSettings())
    if (!manualKey && !isBackendConfigured())
      return fetchGiftsWithoutKey(username, session ? desktop.shell?.fetchAsStreamer : undefined)
    return fetchAvailableGifts(username, { signApiKey: await signApiKey() })
  }

  const engines = createEngines({
    settings,
    broadcast: (...message) => server.broadcast(...message),
    databasePath: DB_PATH,
    analyticsPath: ANALYTICS_DB_PATH,
    fetch: backendFetch,
    publicFetch: fetch,
    fetchAvailableGifts: fetchGifts,
    dataRoot: DATA_ROOT,
    ...desktop,
  })
  const server = createLocalServer(engines)
  process.once('exit', engines.close)
  if (DATA_ROOT) engines.diagnostics.configure(DATA_ROOT)
  engines.start()

  const port = await server.listen(readPort(settings.getSettings().port))
  console.log(`[DORVANE] Running on http://127.0.0.1:${port}`)
  return { engines, port, listeners: server.listeners }
}

if (import.meta.main) {
  // No desktop shell will offer the system's key store.
  settings.setProtectedStorage()
  // A signal alone would end the process without closing the engines.
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.once(signal, () => process.exit())
  try {
    const { engines, port } = await start()
    console.log(`Overlays: http://${OVERLAY_HOST_NAME}:${port}/chat-feed
Settings: ${settings.settingsPath}
This run has no windows. Ctrl+C ends it.`)
    engines.tiktok.connect()
  } catch (error) {
    console.error(`[DORVANE] Failed to start: ${(error as Error).message}`)
    process.exit(1)
  }
}
