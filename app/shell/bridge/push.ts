import { PUSHES, type PushListener, type PushName } from '#contracts/bridge.ts'
import { BrowserWindow } from '#desktop/index.ts'
import { isOwnPage } from './own-page.ts'

/** Nothing is kept for a window that is gone or a page that listens later: a page asks once for what it missed. */
export function push<Name extends PushName>(
  win: BrowserWindow | null | undefined,
  name: Name,
  ...payload: Parameters<PushListener<Name>>
): void {
  if (!win || win.isDestroyed() || !isOwnPage(win.webContents.getURL())) return
  win.webContents.send(PUSHES[name], ...payload)
}

export function pushToAll<Name extends PushName>(
  name: Name,
  ...payload: Parameters<PushListener<Name>>
): void {
  for (const win of BrowserWindow.getAllWindows()) push(win, name, ...payload)
}
