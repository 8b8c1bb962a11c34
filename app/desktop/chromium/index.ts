import type { DesktopShell } from '../desktop-shell.ts'
import { app } from './app.ts'
import { BrowserWindow } from './browser-window.ts'
import { dialog } from './dialog.ts'
import { globalShortcut } from './global-shortcut/index.ts'
import { ipcMain } from './ipc.ts'
import { session } from './session.ts'
import { safeStorage, screen, shell } from './system.ts'

/** Stands in for Electron where its program isn't installed, with the Chromium-family browser of the machine. */
export const chromiumShell: DesktopShell = {
  app,
  BrowserWindow,
  dialog,
  globalShortcut,
  ipcMain,
  nativeTheme: { themeSource: 'system' },
  net: { fetch },
  safeStorage,
  screen,
  session,
  shell,
}
