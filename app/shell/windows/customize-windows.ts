import type { BrowserWindow } from '../desktop/index.ts'
import { CUSTOMIZE_TARGETS } from './customize-table.ts'
import { getDashboard } from './dashboard-window.ts'
import { createPageWindow } from './page-window.ts'

/** By the overlay id, so that a second click finds the window that the first one opened. */
const customizeWindows = new Map<string, BrowserWindow>()

export function openCustomize(overlayId: string): void {
  const open = customizeWindows.get(overlayId)
  if (open) {
    if (open.isMinimized()) open.restore()
    open.focus()
    return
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
    parent: getDashboard(),
    modal: true,
  })
  customizeWindows.set(overlayId, win)
  win.once('ready-to-show', () => win.show())
  win.once('closed', () => customizeWindows.delete(overlayId))
}
