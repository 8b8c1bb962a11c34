import { BrowserWindow } from '#desktop/index.ts'
import { answerInTime } from '../tiktok/answer-in-time.ts'

const IDLE_MS = 60_000
const ANSWER_LIMIT_MS = 20_000

/** An empty page for decoding strangers' pictures: hidden, sandboxed, without the bridge, and open only while in use. */
export function createPicturePage() {
  let page: { win: BrowserWindow; loaded: Promise<void> } | undefined
  let idle: NodeJS.Timeout | undefined

  function open() {
    const win = new BrowserWindow({
      width: 100,
      height: 100,
      show: false,
      skipTaskbar: true,
      focusable: false,
      // Among our own pages, a browser would give the new window the keyboard, in the middle of a game.
      webPreferences: {
        partition: 'pictures',
        sandbox: true,
        contextIsolation: true,
        backgroundThrottling: false,
      },
    })
    return { win, loaded: win.loadURL('data:text/html,<title>Zintra</title>') }
  }

  function close(): void {
    clearTimeout(idle)
    if (page && !page.win.isDestroyed()) page.win.destroy()
    page = undefined
  }

  async function run(script: string): Promise<unknown> {
    if (!page || page.win.isDestroyed()) page = open()
    const { win, loaded } = page
    clearTimeout(idle)
    idle = setTimeout(close, IDLE_MS).unref()
    const ran = loaded.then(
      () => win.webContents.executeJavaScript(script),
      () => 'late',
    )
    const answer = await answerInTime(ran, ANSWER_LIMIT_MS)
    if (answer !== 'late') return answer
    if (page?.win === win) close()
    throw new Error('The page for pictures does not answer.')
  }

  return { run, close }
}
