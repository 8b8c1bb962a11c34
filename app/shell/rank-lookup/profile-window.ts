import type { ForeignPage } from '#core/ranks/watch-profile.ts'
import { BrowserWindow, session } from '#desktop/index.ts'

const OFF_SCREEN = -32_000

/** Persistent, so that the site's guard remembers having let us in. It shares no cookie with the TikTok sign-in. */
const PARTITION = 'persist:zintra-rank-lookup'

let isGuarded = false

/** Unless told otherwise, Electron grants a page the microphone, the camera and mail links, and asks where to save. */
function guardSession(): void {
  if (isGuarded) return
  isGuarded = true
  const site = session.fromPartition(PARTITION)
  site.setPermissionRequestHandler((_page, _permission, grant) => grant(false))
  site.on('will-download', event => event.preventDefault())
}

/** A page of the statistics site that nobody sees or hears, with no way to us and none off its site. */
export function openProfileWindow(address: string): ForeignPage {
  guardSession()
  const win = new BrowserWindow({
    x: OFF_SCREEN,
    y: OFF_SCREEN,
    width: 1280,
    height: 800,
    show: false,
    skipTaskbar: true,
    focusable: false,
    webPreferences: {
      partition: PARTITION,
      nodeIntegration: false,
      contextIsolation: true,
      sandbox: true,
      webSecurity: true,
      devTools: false,
      disableDialogs: true,
      backgroundThrottling: false,
    },
  })
  const page = win.webContents
  page.setAudioMuted(true)
  page.setWindowOpenHandler(() => ({ action: 'deny' }))
  page.on('will-navigate', event => {
    if (URL.parse(event.url)?.origin !== new URL(address).origin) event.preventDefault()
  })
  // Whoever reads the page finds the browser's error page.
  win.loadURL(address).catch(() => {})

  return {
    // `executeJavaScript` would wait for the load, which one slow advertisement can put off for good.
    async evaluate(expression) {
      if (!page.debugger.isAttached()) page.debugger.attach('1.3')
      const { result } = await page.debugger.sendCommand('Runtime.evaluate', {
        expression,
        returnByValue: true,
      })
      return result.value
    },
    close() {
      if (!win.isDestroyed()) win.destroy()
    },
  }
}
