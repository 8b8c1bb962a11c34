import { BrowserWindow, type WindowOptions } from '#desktop/index.ts'
import { APP_ICON } from '../../windows/page-window.ts'
import { TIKTOK_DOMAIN } from '../identity.ts'
import { TIKTOK_ORIGIN } from '../session.ts'
import { onLoadFailure, prepareTikTokWindow, TIKTOK_PAGE } from '../tiktok-window.ts'

export const TIKTOK_LOGIN_URL = `${TIKTOK_ORIGIN}/login`

/** Those with whose account TikTok lets people sign in. */
const TIKTOK_LOGIN_POPUP_HOST_SUFFIXES = [
  TIKTOK_DOMAIN,
  'accounts.google.com',
  'facebook.com',
  'appleid.apple.com',
  'idmsa.apple.com',
]

const LOOK = {
  width: 520,
  height: 720,
  title: 'Connect TikTok',
  icon: APP_ICON,
  backgroundColor: '#ffffff',
  autoHideMenuBar: true,
} satisfies WindowOptions

export function isAllowedLoginPopupUrl(url: string): boolean {
  const { protocol, hostname = '' } = URL.parse(url) ?? {}
  const isListed = TIKTOK_LOGIN_POPUP_HOST_SUFFIXES.some(suffix => `.${hostname}`.endsWith(`.${suffix}`))
  return protocol === 'https:' && /^[a-z0-9.-]+$/.test(hostname) && isListed
}

/** TikTok's own sign-in pages, on their way onto the screen. */
export function createLoginWindow(parent: BrowserWindow | undefined): BrowserWindow {
  const win = new BrowserWindow({
    ...LOOK,
    minWidth: 480,
    minHeight: 600,
    parent,
    show: false,
    // TikTok would greet everybody with the system's passkey dialog. Popups keep theirs, where it is wanted.
    webPreferences: { ...TIKTOK_PAGE, disableBlinkFeatures: 'WebAuth' },
  })
  prepareTikTokWindow(win)
  allowSignInPopups(win)

  const reveal = () => {
    if (!win.isDestroyed() && !win.isVisible()) win.show()
  }
  win.once('ready-to-show', reveal)
  // Who has pressed a button gets a window, also when the page is slow or doesn't come.
  win.webContents.once('dom-ready', reveal)
  onLoadFailure(win, reveal)
  win.loadURL(TIKTOK_LOGIN_URL).catch(() => {})
  return win
}

function allowSignInPopups(opener: BrowserWindow): void {
  const overrideBrowserWindowOptions = { ...LOOK, parent: opener, webPreferences: TIKTOK_PAGE }
  opener.webContents.setWindowOpenHandler(({ url }) =>
    isAllowedLoginPopupUrl(url) ? { action: 'allow', overrideBrowserWindowOptions } : { action: 'deny' },
  )
  opener.webContents.on('did-create-window', popup => {
    prepareTikTokWindow(popup)
    allowSignInPopups(popup)
    popup.on('page-title-updated', event => event.preventDefault())
  })
}
