import type { BrowserWindow } from '#desktop/index.ts'

/** Shorter than the five seconds for which a page remembers that somebody has used it. */
const LOOK_EVERY_MS = 2000

/**
 * Tells when nobody has typed, clicked or gone anywhere for `limitMs`, in the window or in one that it has opened:
 * a code that comes by mail takes its time. Answers the function that ends the watch.
 */
export function onDisuse(win: BrowserWindow, limitMs: number, tell: () => void): () => void {
  const watched = new Set<BrowserWindow>()
  let timer = setTimeout(tell, limitMs)

  function startOver(): void {
    clearTimeout(timer)
    timer = setTimeout(tell, limitMs)
  }

  function watch(shown: BrowserWindow): void {
    const page = shown.webContents
    watched.add(shown)
    shown.once('closed', () => watched.delete(shown))
    page.on('did-navigate', startOver)
    page.on('did-navigate-in-page', startOver)
    page.on('did-create-window', popup => {
      startOver()
      watch(popup)
    })
  }

  async function look({ webContents: page }: BrowserWindow): Promise<void> {
    const isInUse = await page.executeJavaScript('navigator.userActivation.isActive').catch(() => false)
    if (isInUse && watched.size) startOver()
  }

  watch(win)
  const looks = setInterval(() => watched.forEach(look), LOOK_EVERY_MS)
  return () => {
    watched.clear()
    clearInterval(looks)
    clearTimeout(timer)
  }
}
