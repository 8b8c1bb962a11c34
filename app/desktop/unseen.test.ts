import { createRequire } from 'node:module'
import { promisify } from 'node:util'
import { expect, onTestFinished, test } from 'vitest'
import { startDesk } from '#test/desk.ts'

interface WindowEvent {
  name: string
  wid: number
  overrideRedirect?: boolean
}

/** What the window manager does with windows that open from now on: it maps each of them within a frame of its own. */
async function watchFrames(): Promise<string[]> {
  const x11 = createRequire(import.meta.url)('x11')
  const { client, screen } = await promisify(x11.createClient)()
  onTestFinished(() => client.terminate())
  const seen: string[] = []
  const opened = new Set<number>()
  const frames = new Set<number>()
  client.on('event', ({ name, wid, overrideRedirect }: WindowEvent) => {
    if (name === 'CreateNotify') opened.add(wid)
    // An older one may still be on its way into its frame.
    if (!opened.has(wid)) return
    if (name === 'MapNotify' && !overrideRedirect) {
      frames.add(wid)
      seen.push('appears')
    }
    if (name === 'UnmapNotify') seen.push(frames.has(wid) ? 'disappears' : 'leaves the taskbar')
  })
  client.ChangeWindowAttributes(screen[0].root, { eventMask: x11.eventMask.SubstructureNotify })
  await client.sync()
  return seen
}

test('a page that nobody is to see is off the screen before it has left the taskbar', async () => {
  await startDesk()
  // It looks for a screen when it loads.
  const { app, BrowserWindow } = await import('./index.ts')
  const { closeBrowsers } = await import('./chromium/browser/browser.ts')
  app.on('window-all-closed', () => {})
  onTestFinished(closeBrowsers)
  await new BrowserWindow({ show: false }).loadURL('data:text/html,ours')

  const seen = await watchFrames()
  const unseen = { show: false, skipTaskbar: true, webPreferences: { partition: 'persist:site' } }
  await new BrowserWindow(unseen).loadURL('data:text/html,theirs')
  expect(seen).toEqual(['appears', 'disappears', 'leaves the taskbar'])
})
