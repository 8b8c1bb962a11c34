import { isRecord } from '#contracts/readers.ts'
import type { App, BrowserWindow, Dialog, MessageBoxOptions } from '#desktop/index.ts'

const FLUSH_TIMEOUT_MS = 15_000

const FLUSH = 'window.dashboardSaveLifecycle ? dashboardSaveLifecycle.flush() : true'
const RESUME = 'window.dashboardSaveLifecycle?.resume()'

const UNSAVED: MessageBoxOptions = {
  type: 'warning',
  title: 'Settings have not finished saving',
  message: 'Zintra is still open so your edits are kept.',
  detail: 'Retry saving, or keep Zintra open to check your settings.',
  buttons: ['Retry saving', 'Keep Zintra open', 'Discard and close'],
  defaultId: 0,
  cancelId: 1,
}
const RETRY = 0
const GIVE_UP = 2

export const draftQuestion = (name: string): MessageBoxOptions => ({
  type: 'warning',
  title: 'Close without saving?',
  message: `Your changes to "${name}" are not saved.`,
  detail: 'They will be lost if you close it now.',
  buttons: ['Keep editing', 'Discard and close'],
  defaultId: 0,
  cancelId: 0,
  noLink: true,
})
export const DISCARD = 1

export interface DashboardCloseGuard {
  /**
   * Waits until the page has saved everything, then closes the window, or runs `action` in its place. False when
   * the streamer chose to keep the window open.
   */
  run(action?: () => void | Promise<void>): Promise<boolean>
}

export interface CloseGuardOptions {
  app: Pick<App, 'quit' | 'on' | 'off'>
  dialog: Pick<Dialog, 'showMessageBox'>
  timeoutMs?: number
  /** Closes the windows that would go along. False when the streamer chose to keep one. */
  leaveOthers?(): Promise<boolean>
}

/** Keeps the dashboard open, and the application running, until the page's last edits are on disk. */
export function attachDashboardCloseGuard(
  win: BrowserWindow,
  { app, dialog, timeoutMs = FLUSH_TIMEOUT_MS, leaveOthers }: CloseGuardOptions,
): DashboardCloseGuard {
  const page = win.webContents
  let approved = false
  let pending: Promise<boolean> | undefined
  let quitRequested = false
  let exitAction: (() => void | Promise<void>) | undefined

  /** A page that has crashed took its edits along: nothing is left to wait for. */
  function pageHasCrashed(signal: AbortSignal): Promise<true> {
    return new Promise(resolve => {
      const crashed = () => resolve(true)
      if (page.isCrashed()) crashed()
      page.once('render-process-gone', crashed)
      signal.addEventListener('abort', () => page.off('render-process-gone', crashed))
    })
  }

  /** True or `{ unsavedDraft }`; anything else is a failure. */
  async function flushPage(): Promise<unknown> {
    const settled = new AbortController()
    const timeout = new Promise<false>(resolve => {
      const timer = setTimeout(resolve, timeoutMs, false)
      settled.signal.addEventListener('abort', () => clearTimeout(timer))
    })
    try {
      const flushed = page.executeJavaScript(FLUSH)
      return await Promise.race([flushed, pageHasCrashed(settled.signal), timeout])
    } catch {
      return false
    } finally {
      settled.abort()
    }
  }

  function resume(): void {
    if (!win.isDestroyed()) page.executeJavaScript(RESUME).catch(() => {})
  }

  function stayOpen(): void {
    approved = false
    quitRequested = false
    exitAction = undefined
  }

  async function exit(): Promise<void> {
    approved = true
    if (exitAction) await exitAction()
    else if (quitRequested) app.quit()
    else win.close()
  }

  /** The page stays frozen meanwhile, so everything else in it stays saved. */
  async function discardAndExit(draftName: string): Promise<boolean> {
    const { response } = await dialog.showMessageBox(win, draftQuestion(draftName))
    if (response === DISCARD) await exit()
    else {
      stayOpen()
      resume()
    }
    return response === DISCARD
  }

  async function saveAndExit(): Promise<boolean> {
    if (leaveOthers && !(await leaveOthers())) {
      stayOpen()
      return false
    }
    while (!win.isDestroyed()) {
      const flushed = await flushPage()
      if (isRecord(flushed)) return discardAndExit(String(flushed.unsavedDraft))
      if (flushed === true) {
        await exit()
        return true
      }
      resume()
      if (win.isDestroyed()) break
      const { response } = await dialog.showMessageBox(win, UNSAVED)
      if (response === GIVE_UP) {
        await exit()
        return true
      }
      if (response !== RETRY) {
        stayOpen()
        break
      }
    }
    return false
  }

  function run(action?: () => void | Promise<void>): Promise<boolean> {
    exitAction = action ?? exitAction
    pending ??= saveAndExit()
      .catch(error => {
        stayOpen()
        resume()
        throw error
      })
      .finally(() => {
        pending = undefined
      })
    return pending
  }

  function hold(event: { preventDefault(): void }): void {
    event.preventDefault()
    run().catch(error => console.error('[SHELL] The window could not close:', error))
  }

  function holdQuit(event: { preventDefault(): void }): void {
    if (approved || win.isDestroyed()) return
    quitRequested = true
    hold(event)
  }

  win.on('close', event => {
    if (!approved) hold(event)
  })
  app.on('before-quit', holdQuit)
  win.once('closed', () => {
    app.off('before-quit', holdQuit)
    // It died while it was saving or asking. Nobody else remembers that the application is to end.
    if (quitRequested && !approved) app.quit()
  })

  return { run }
}
