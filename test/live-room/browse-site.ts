import { afterAll, afterEach } from 'vitest'
import { closeBrowsers } from '#desktop/chromium/browser/browser.ts'
import { app, BrowserWindow } from '#desktop/index.ts'
import type { LiveRoom } from './room.ts'
import { startSite } from './site.ts'

/** The site, for a test file that opens windows by itself. Each test finds it as new, and no window open. */
export async function browseSite(room?: LiveRoom) {
  const site = await startSite(room)
  app.on('window-all-closed', () => {})
  afterEach(() => {
    for (const win of BrowserWindow.getAllWindows()) win.destroy()
    site.reset()
  })
  afterAll(async () => {
    await closeBrowsers()
    site.close()
    await room?.close()
  })
  return site
}
