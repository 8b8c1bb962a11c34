import { OVERLAY_HOST_NAME } from '../contracts/overlay-address.ts'
import { backendFetch } from '../core/backend-fetch.ts'
import { getCatalog } from '../core/catalog/store.ts'
import { createEngagement } from '../core/engagement/index.ts'
import { forgetViewers } from '../core/rules/matcher.ts'
import { settings } from '../core/settings/store.ts'
import { fetchAvailableGifts } from '../platforms/tiktok/available-gifts.ts'
import type { ServerEngines, ShellServices } from './engines.ts'
import { eventApi } from './event-api.ts'
import { readPort } from './http/port.ts'
import { createLocalServer } from './local-server.ts'
import { getIo, init } from './socket.ts'

/** The engines of this process, each with what it needs of the others. */
export function createEngines(): ServerEngines {
  const catalog = getCatalog()
  const engagement = createEngagement({
    readSettings: settings.getSettings,
    broadcast: (event, ...payload) => getIo()!.emit(event, ...payload),
    catalog,
    fetch: backendFetch,
  })
  return {
    settings,
    catalog,
    fetchAvailableGifts,
    engagement: {
      ...engagement,
      reset() {
        forgetViewers()
        engagement.reset()
      },
    },
  }
}

let connectTikTok = (): void => {}

/** Runs everything behind the pages and answers the port in use. Called once a process. */
export async function start(machineId: string | null, options: ShellServices = {}): Promise<number> {
  const engines = createEngines()
  const server = createLocalServer(engines)
  init(server.io)

  const { port, eventApi: eventApiSettings } = settings.getSettings()
  const { encodeAnalyticsThumbnail, ...pageServices } = options
  const { analytics, boss, tiktok, spotify } = engines
  connectTikTok = () => tiktok?.connect({ machineId, ...pageServices })

  boss?.start()
  analytics?.init(settings.getSettings, { encodeAnalyticsThumbnail })
  process.once('exit', () => analytics?.close())
  // Nobody waits for it: it never fails, and pages don't need it.
  eventApi.start(eventApiSettings)
  connectTikTok()
  spotify?.startPolling()

  const portInUse = await server.listen(readPort(port))
  console.log(`[DORVANE] Running on http://127.0.0.1:${portInUse}`)
  return portInUse
}

/** Once the streamer has signed in, or has named another account. */
export function reconnectTikTok(): void {
  connectTikTok()
}

if (import.meta.main) {
  // No desktop shell will offer the system's key store.
  settings.setProtectedStorage()
  try {
    const port = await start(null)
    console.log(`Overlays: http://${OVERLAY_HOST_NAME}:${port}/chat-feed
Settings: ${settings.settingsPath}
This run has no windows. Ctrl+C ends it.`)
  } catch (error) {
    console.error(`[DORVANE] Failed to start: ${(error as Error).message}`)
    process.exit(1)
  }
}
