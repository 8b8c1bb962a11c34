import { setTimeout as wait } from 'node:timers/promises'
import { CUSTOMIZE_TARGETS } from '#contracts/customize-windows.ts'
import { type BrowserWindow, dialog } from '#desktop/index.ts'
import { DISCARD, draftQuestion } from './close-guard.ts'
import { createPageWindow } from './page-window.ts'

/** A page that can't say by then whether it was edited must not keep its window open. */
const ANSWER_WITHIN_MS = 3000

interface OpenWindow {
  win: BrowserWindow
  /** Settles once it can be seen, or has closed before. */
  shown: Promise<void>
  /** Closes it, unless the streamer goes on editing. Answers which. */
  leave(): Promise<boolean>
}

/** By the overlay id, so that a second click finds the window that the first one opened. */
const customizeWindows = new Map<string, OpenWindow>()

async function mayClose(win: BrowserWindow): Promise<boolean> {
  if (win.webContents.isCrashed()) return true
  const answer = win.webContents.executeJavaScript('window.customizeUnsaved?.()').catch(() => undefined)
  const unsaved: unknown = await Promise.race([answer, wait(ANSWER_WITHIN_MS, undefined, { ref: false })])
  if (typeof unsaved !== 'string' || win.isDestroyed()) return true
  return (await dialog.showMessageBox(win, draftQuestion(unsaved))).response === DISCARD
}

function askBeforeClosing(win: BrowserWindow): OpenWindow['leave'] {
  let isApproved = false
  let asking: Promise<boolean> | undefined

  async function ask(): Promise<boolean> {
    isApproved = await mayClose(win)
    asking = undefined
    if (isApproved && !win.isDestroyed()) win.close()
    return isApproved
  }
  function leave(): Promise<boolean> {
    asking ??= ask()
    return asking
  }

  win.on('close', event => {
    if (isApproved) return
    event.preventDefault()
    leave().catch(error => console.error('[SHELL] A customize window could not close:', error))
  })
  return leave
}

/** Before the dashboard goes and takes them along. False when the streamer goes on editing one. */
export async function leaveCustomizeWindows(): Promise<boolean> {
  for (const { leave } of customizeWindows.values()) {
    if (!(await leave())) return false
  }
  return true
}

function showWhenReady(win: BrowserWindow): Promise<void> {
  return new Promise(resolve => {
    win.once('ready-to-show', () => {
      win.show()
      resolve()
    })
    win.once('closed', resolve)
  })
}

/** Answers once the window can be seen: beside a game that takes seconds. */
export async function openCustomize(overlayId: string, parent?: BrowserWindow): Promise<void> {
  const open = customizeWindows.get(overlayId)
  if (open) {
    if (open.win.isMinimized()) open.win.restore()
    open.win.focus()
    return open.shown
  }

  const target = CUSTOMIZE_TARGETS.get(overlayId)
  if (!target) {
    console.warn('[SHELL] A page asked for the customize window of an unknown overlay.')
    return
  }
  const query = { overlay: overlayId }
  const win = createPageWindow(target.page, query, {
    title: target.title,
    width: 1100,
    height: 680,
    minWidth: 900,
    minHeight: 600,
    backgroundColor: '#f0eaff',
    parent,
    modal: true,
  })
  const shown = showWhenReady(win)
  customizeWindows.set(overlayId, { win, shown, leave: askBeforeClosing(win) })
  // The dashboard would wait for a window that nobody sees.
  win.webContents.on('render-process-gone', () => win.isVisible() || win.destroy())
  win.once('closed', () => customizeWindows.delete(overlayId))
  return shown
}
