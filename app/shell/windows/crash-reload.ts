import type { BrowserWindow } from '#desktop/index.ts'

const RELOADS_A_MINUTE = 3
const RELOAD_DELAY_MS = 500

/** Brings a page back whose process has died, unless it dies again and again. */
export function reloadAfterCrash(win: BrowserWindow): void {
  let reloads: number[] = []

  win.webContents.on('render-process-gone', (_event, { reason }) => {
    console.error(`[DASHBOARD] renderer gone reason=${reason}`)
    reloads = reloads.filter(time => time > performance.now() - 60_000)
    if (reason === 'clean-exit' || reloads.length >= RELOADS_A_MINUTE) return
    reloads.push(performance.now())
    setTimeout(() => {
      if (!win.isDestroyed()) win.webContents.reload()
    }, RELOAD_DELAY_MS)
  })
}
