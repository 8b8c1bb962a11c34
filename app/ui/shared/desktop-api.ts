import type { DesktopApi } from '#contracts/bridge.ts'

declare global {
  interface Window {
    /** Absent when the page is opened outside the application. */
    desktopApi?: DesktopApi
  }
}

export const desktop = window.desktopApi
