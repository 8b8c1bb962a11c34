import type { BrowserWindow } from '../../desktop/index.ts'
import { answerInTime } from '../answer-in-time.ts'
import { createHiddenWindow, isAllowedLivePage, livePageUrl, onLoadFailure } from '../tiktok-window.ts'
import { type ChatErrorCode, tiktokChatError } from './chat-error.ts'

const TIKTOK_CHAT_PAGE_TIMEOUT_MS = 20_000

/** The one hidden live page into which messages are typed. It stays loaded between them. */
export function createChatWindow() {
  let current: { win: BrowserWindow; username: string; pendingLoad?: Promise<BrowserWindow> } | undefined

  function closeTikTokChatWindow(): void {
    if (current) discard(current.win)
    current = undefined
  }

  async function ensureTikTokChatWindow(username: string): Promise<BrowserWindow> {
    if (current?.username === username && !current.win.isDestroyed()) {
      if (current.pendingLoad) return current.pendingLoad
      if (isReady(current.win, username)) return current.win
    }
    closeTikTokChatWindow()
    const win = createHiddenWindow()
    const opened: typeof current = { win, username }
    current = opened
    opened.pendingLoad = loadLivePage(win, username).finally(() => {
      opened.pendingLoad = undefined
    })
    return opened.pendingLoad
  }

  return { ensureTikTokChatWindow, closeTikTokChatWindow }
}

export function discard(win: BrowserWindow): void {
  if (!win.isDestroyed()) win.destroy()
}

function isReady({ webContents: page }: BrowserWindow, username: string): boolean {
  return isAllowedLivePage(page.getURL(), username) && !page.isLoading() && !page.isCrashed()
}

/** Touches no window but its own, which may have been replaced meanwhile. */
async function loadLivePage(win: BrowserWindow, username: string): Promise<BrowserWindow> {
  const page = win.webContents
  page.on('will-navigate', event => {
    if (!isAllowedLivePage(event.url, username)) event.preventDefault()
  })
  const load = new Promise<ChatErrorCode | 'loaded'>(end => {
    page.once('did-finish-load', () =>
      end(isAllowedLivePage(page.getURL(), username) ? 'loaded' : 'CHAT_BROWSER_NAVIGATION_BLOCKED'),
    )
    const fail = () => end('CHAT_BROWSER_LOAD_FAILED')
    onLoadFailure(win, fail)
    win.once('closed', fail)
    win.loadURL(livePageUrl(username)).catch(fail)
  })
  const outcome = await answerInTime(load, TIKTOK_CHAT_PAGE_TIMEOUT_MS)
  if (outcome !== 'loaded') {
    discard(win)
    throw tiktokChatError(outcome === 'late' ? 'CHAT_BROWSER_LOAD_TIMEOUT' : outcome)
  }
  // The page holds its editor back for as long as it counts as hidden.
  win.setOpacity(0)
  win.showInactive()
  return win
}
