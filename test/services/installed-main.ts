import { request } from 'node:http'
import { createRequire, registerHooks } from 'node:module'
import { fetchFromSite } from '../live-room/site-fetch.ts'

/**
 * Starts the application as an installation whose maker has a web site and a download host: `startUpdateFeed()`
 * answers for both. The update library gets the little that it asks of Electron.
 */
const { ZINTRA_TEST_FEED_URL: feedUrl, ZINTRA_TEST_FEED_FOLDER: folder } = process.env

registerHooks({
  load(url, context, loadAsUsual) {
    const loaded = loadAsUsual(url, context)
    if (!url.endsWith('/maker-addresses.ts')) return loaded
    return { ...loaded, source: String(loaded.source).replaceAll('zintra.example', 'zintra.test') }
  },
})
globalThis.fetch = fetchFromSite(feedUrl!, fetch)

const { app } = await import('#desktop/index.ts')
Object.assign(app, { isPackaged: true })
Object.assign(process, { resourcesPath: folder })
process.env.XDG_CACHE_HOME = folder

const require = createRequire(import.meta.url)
const electron = { app, net: { request }, session: { fromPartition: () => undefined } }
require.cache[require.resolve('electron')] = { loaded: true, exports: electron } as NodeJS.Module

await import('#shell/main.ts')
