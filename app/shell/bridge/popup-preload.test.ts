import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeAll, expect, test } from 'vitest'
import { DIST_DIR } from '#core/paths.ts'
import { app, BrowserWindow, ipcMain } from '#desktop/index.ts'

const preload = join(DIST_DIR, 'preload', 'popup-preload.js')

beforeAll(() => {
  app.on('window-all-closed', () => {})
})

/** Opens a page and answers the title bar that it got. */
async function openPopup(html: string) {
  const file = join(process.env.ZINTRA_USER_DATA_ROOT!, 'popup.html')
  writeFileSync(file, html)
  const win = new BrowserWindow({ show: false, webPreferences: { preload } })
  await win.loadFile(file)
  const bar = await win.webContents.executeJavaScript(
    `(bar => bar && { text: bar.innerText, height: bar.offsetHeight, isFirst: !bar.previousSibling })(
       document.getElementById('zintra-popup-chrome'))`,
  )
  return { win, bar }
}

test.each([
  ['<title>Page</title><body data-popup-title="Popup"><div class="window">Text', 'Popup'],
  ['<title>Page</title><div class="window">Text', 'Page'],
  ['<div class="window">Text', 'Zintra'],
])('%s is titled %s', async (html, title) => {
  const { win, bar } = await openPopup(html)
  expect(bar).toEqual({ text: title, height: 54, isFirst: true })
  win.destroy()
})

test('a page with a title bar of its own, or without a window in it, gets none', async () => {
  for (const html of ['<div class="window"><div class="popup-chrome">', '<div>Text']) {
    const { win, bar } = await openPopup(html)
    expect(bar).toBeNull()
    win.destroy()
  }
})

test('its buttons speak for their own window', async () => {
  const { win } = await openPopup('<div class="window">Text')
  const sender = new Promise(resolve => ipcMain.on('window-close', event => resolve(event.sender)))
  await win.webContents.executeJavaScript(`document.getElementById('zintra-popup-close').click()`)
  expect(await sender).toBe(win.webContents)
  win.destroy()
})
