import type * as shape from './desktop-shell.ts'

if (!process.versions.electron) throw new Error('Windows outside of Electron are still being built.')
const desktop: shape.DesktopShell = await import('electron')

export const {
  app,
  BrowserWindow,
  dialog,
  globalShortcut,
  ipcMain,
  nativeTheme,
  net,
  safeStorage,
  session,
  shell,
} = desktop

export type BrowserWindow = shape.BrowserWindow
export type {
  App,
  Cookie,
  Dialog,
  MessageBoxOptions,
  PageMessage,
  Session,
  WebContents,
  WindowOptions,
} from './desktop-shell.ts'
