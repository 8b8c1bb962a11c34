import { copyFileSync } from 'node:fs'
import { join } from 'node:path'
import { build } from 'esbuild'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { PUSHES } from '#contracts/bridge.ts'
import { SHELL_PAGES_DIR } from '#core/paths.ts'
import { app, BrowserWindow } from '#desktop/index.ts'
import { openWindowPage, pushToPage } from '#test/window-page.ts'
import { pushToAll } from './push.ts'

const preload = join(process.env.ZINTRA_USER_DATA_ROOT!, 'preload.js')
const ownPage = join(SHELL_PAGES_DIR, 'onboarding.html')

/** A line of the table that only this test has, so that it depends on no feature. */
const NEWS = { onNews: 'news' }
const tellAll = pushToAll as unknown as (name: 'onNews', news: string) => void
const tellPage = pushToPage as unknown as (page: unknown, name: 'onNews', news: string) => Promise<void>

/** The first listener leaves while a push is being delivered, which the second must not notice. */
const LISTEN = `{
  window.heard = []
  const stop = desktopApi.onNews((...told) => { heard.push(['once', ...told]); stop(); stop() })
  desktopApi.onNews((...told) => heard.push(['always', ...told]))
  undefined
}`
const HEARD = [
  ['once', 'first'],
  ['always', 'first'],
  ['always', 'second'],
]

beforeAll(async () => {
  app.on('window-all-closed', () => {})
  Object.assign(PUSHES, NEWS)
  const contents = `
    Object.assign(require('../../contracts/bridge.ts').PUSHES, ${JSON.stringify(NEWS)})
    require('./preload.ts')`
  const stdin = { contents, resolveDir: import.meta.dirname }
  await build({ stdin, bundle: true, format: 'cjs', external: ['electron'], outfile: preload })
})

afterAll(() => {
  for (const win of BrowserWindow.getAllWindows()) win.destroy()
})

async function listenIn(file: string) {
  const win = new BrowserWindow({ show: false, webPreferences: { preload } })
  await win.loadFile(file)
  await win.webContents.executeJavaScript(LISTEN)
  return () => win.webContents.executeJavaScript('heard')
}

test('pages of ours hear the payload alone until they unsubscribe, and other pages hear nothing', async () => {
  const copy = join(process.env.ZINTRA_USER_DATA_ROOT!, 'onboarding.html')
  copyFileSync(ownPage, copy)
  const [foreign, ours] = [await listenIn(copy), await listenIn(ownPage)]
  tellAll('onNews', 'first')
  tellAll('onNews', 'second')
  await expect.poll(ours).toEqual(HEARD)
  expect(await foreign()).toEqual([])
})

test('a page that a test opens without the shell hears the same', async () => {
  const page = await openWindowPage('data:text/html,')
  await page.evaluate(LISTEN)
  await tellPage(page, 'onNews', 'first')
  await tellPage(page, 'onNews', 'second')
  expect(await page.evaluate('heard')).toEqual(HEARD)
})
