import { app, type BrowserWindow } from '#desktop/index.ts'

const DEVELOPER_KEYS = ['I', 'J', 'C']

/**
 * An installed application shows no developer tools, no context menu and no page source: on a live stream they are
 * only ever opened by accident. Every window of ours passes through here.
 */
export function hardenWindow(win: BrowserWindow): void {
  if (!app.isPackaged || win.isDestroyed()) return
  const page = win.webContents

  page.on('before-input-event', (event, { type, key, shift, control, meta }) => {
    const primary = process.platform === 'darwin' ? meta : control
    const opensTools = key === 'F12' || (primary && shift && DEVELOPER_KEYS.includes(key.toUpperCase()))
    if (type === 'keyDown' && opensTools) event.preventDefault()
  })
  page.on('context-menu', event => event.preventDefault())
  page.on('will-navigate', event => {
    if (/^view-source:/i.test(event.url)) event.preventDefault()
  })
}
