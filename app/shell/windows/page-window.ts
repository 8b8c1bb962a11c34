import { join } from 'node:path'
import { DIST_DIR, SHELL_PAGES_DIR } from '#core/paths.ts'
import { BrowserWindow, type WindowOptions } from '#desktop/index.ts'
import { WINDOW_KEY, windowQuery } from '#server/http/window-key.ts'
import { IS_PACKAGED } from '../installation/installed-build.ts'
import { hardenWindow } from './window-hardening.ts'

const BRIDGE = join(DIST_DIR, 'preload', 'preload.js')
export const APP_ICON = join(
  SHELL_PAGES_DIR,
  process.platform === 'win32' ? 'zintra-logo.ico' : 'zintra-logo.png',
)

const pagePath = (page: string) => join(SHELL_PAGES_DIR, `${page}.html`)

let serverQuery: Record<string, string> = {}

/** Every page that is opened from now on finds the local server's port and key in its address. */
export function connectPageWindows(port: number): void {
  serverQuery = windowQuery(port)
}

/**
 * A window for a page of ours. It draws its own frame, is born hidden, and reaches the system through the page
 * bridge alone.
 */
export function createPageWindow(
  page: string,
  query: Record<string, string>,
  { webPreferences, ...options }: WindowOptions,
): BrowserWindow {
  const win = new BrowserWindow({
    // A window without a title would show its address, and the key with it.
    title: 'Zintra',
    ...options,
    show: false,
    frame: false,
    icon: APP_ICON,
    webPreferences: { preload: BRIDGE, devTools: !IS_PACKAGED, ...webPreferences },
  })
  hardenWindow(win)
  // A window that a page opens by itself would have the page's rights.
  win.webContents.setWindowOpenHandler(() => ({ action: 'deny' }))
  // A file or link that is dropped on the window would take the page's place.
  win.webContents.on('will-navigate', event => {
    if (event.url !== win.webContents.getURL()) event.preventDefault()
  })
  // It is also given up when the window closes first. The reason names the address.
  win
    .loadFile(pagePath(page), { query: { ...serverQuery, ...query } })
    .catch(error => console.warn('[SHELL]', error.message.replaceAll(WINDOW_KEY, '…')))
  return win
}
