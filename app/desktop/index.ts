import type * as shape from './desktop-shell.ts'

/** Electron where it runs us; elsewhere the machine's own browser, behind the same names. */
const desktop: shape.DesktopShell = process.versions.electron
  ? await import('electron')
  : (await import('./chromium/index.ts')).chromiumShell

export const {
  app,
  BrowserWindow,
  dialog,
  globalShortcut,
  ipcMain,
  nativeTheme,
  net,
  safeStorage,
  screen,
  session,
  shell,
} = desktop

export type BrowserWindow = shape.BrowserWindow
export type {
  App,
  Cookie,
  Dialog,
  GlobalShortcut,
  KeyPress,
  MessageBoxOptions,
  PageMessage,
  Session,
  WebContents,
  WindowOptions,
} from './desktop-shell.ts'
