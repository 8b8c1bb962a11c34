import { join } from 'node:path'
import { build } from 'esbuild'
import type { Page } from 'playwright-core'
import { beforeEach, expect, test } from 'vitest'
import type { BossDefeat } from '#contracts/features/boss.ts'
import { openEmptyPage, pauseClock } from '#test/browser.ts'
import { startLocalServer } from '#test/local-server.ts'
import type * as Frame from './start-overlay.ts'

/** What the feeds don't ask of the frame, on a page that only notes down what it is told. */

declare const frame: typeof Frame
declare const window: { heard: string[]; answerState(state: string): void }

const server = await startLocalServer()
const { io, port, saveSettings, cutConnections } = server
const { outputFiles } = await build({
  entryPoints: [join(import.meta.dirname, 'start-overlay.ts')],
  bundle: true,
  globalName: 'frame',
  loader: { '.css': 'empty' },
  write: false,
})

beforeEach(() => saveSettings({ timerOverlay: { fontSize: 50 }, tiktokUsername: 'anna' }))

const expectHeard = (page: Page) => expect.poll(() => page.evaluate(() => window.heard))
const waitForRead = (page: Page) => page.waitForFunction(() => window.heard.at(-1) === 'reads')
const answer = (page: Page, state: string) => page.evaluate(text => window.answerState(text), state)

async function startPage(prepare?: (page: Page) => Promise<unknown>): Promise<Page> {
  const page = await openEmptyPage(`http://127.0.0.1:${port}`)
  await prepare?.(page)
  await page.addScriptTag({ url: '/socket.io/socket.io.js' })
  await page.addScriptTag({ content: outputFiles[0]!.text })
  await page.evaluate(() => {
    window.heard = []
    frame.startOverlay({
      section: 'timerOverlay',
      defaults: { fontSize: 1 } as never,
      others: ['tiktokUsername'],
      apply: ({ fontSize }, { tiktokUsername }) => window.heard.push(`${fontSize} ${tiktokUsername}`),
      state: {
        read: () =>
          new Promise<string>(resolve => {
            window.answerState = resolve
            window.heard.push('reads')
          }),
        draw: state => window.heard.push(state),
        pushedAs: 'boss-defeated',
      },
      events: { 'boss-defeated': () => window.heard.push('pushed') },
    })
  })
  return page
}

/** Connected, and waiting for the state that it has asked for since. */
async function openOverlay(): Promise<Page> {
  const page = await startPage()
  await waitForRead(page)
  await answer(page, 'first')
  await expectHeard(page).toEqual(['reads', '50 anna', 'first', 'reads'])
  await page.evaluate(() => window.heard.splice(0))
  return page
}

test('a page goes no further without its settings, however long the application is closed', async () => {
  let asked = 0
  const page = await startPage(async page => {
    await pauseClock(page)
    await page.route('**/settings', route => (++asked > 3 ? route.continue() : route.abort()))
  })
  const heardLater = () => page.clock.runFor(2000).then(() => page.evaluate(() => window.heard))
  await expect.poll(heardLater).toEqual(['reads'])
  expect(asked).toBe(4)
})

test('after a time without connection the page gets the settings that it missed, then its state', async () => {
  const page = await openOverlay()
  const reconnect = cutConnections()
  await saveSettings({ tiktokUsername: 'ben' })
  reconnect()
  await waitForRead(page)
  await answer(page, 'again')
  await expectHeard(page).toEqual(['50 ben', 'reads', 'again'])
})

test('an answer that a push overtook is dropped, and an unchanged look is not applied again', async () => {
  const page = await openOverlay()
  io.emit('boss-defeated', { level: 1 } as BossDefeat)
  await expectHeard(page).toEqual(['pushed'])
  await answer(page, 'stale')
  const reread = page.waitForEvent('requestfinished')
  await saveSettings({ timerOverlay: { fontSize: 50 } })
  await reread
  await saveSettings({ timerOverlay: { fontSize: 60 } })
  await expectHeard(page).toEqual(['pushed', '60 anna'])
})

test('a page gets each of its files in the end, and keeps their order', async () => {
  const asked: Record<string, number> = {}
  const page = await server.openOverlay('/counter', {}, page =>
    page.route(/\.(css|js)$/, (route, request) => {
      const { pathname } = new URL(request.url())
      asked[pathname] = (asked[pathname] ?? 0) + 1
      // Ahead of need, and when it is needed.
      return asked[pathname] > 2 ? route.continue() : route.abort('connectionrefused')
    }),
  )
  await page.locator('.number').first().waitFor()
  expect(Object.keys(asked).sort()).toEqual(['/counter.css', '/counter.js', '/socket.io/socket.io.js'])
})

test('a picture and a font that were lost come with the next connection', async () => {
  const page = await server.openOverlay('/counter', {}, page =>
    page.route(/\.(png|woff2)$/, route => route.abort('connectionreset')),
  )
  const countLost = () =>
    page.evaluate(() => ({
      fonts: [...document.fonts].filter(({ status }) => status === 'error').length,
      pictures: [...document.images].filter(picture => picture.complete && !picture.naturalWidth).length,
    }))
  await page.evaluate(() => {
    document.body.append(Object.assign(new Image(), { src: '/shared/demo-avatar.png' }))
  })
  await expect.poll(countLost).toEqual({ fonts: expect.any(Number), pictures: 1 })
  await expect.poll(async () => (await countLost()).fonts).toBeGreaterThan(0)

  await page.unrouteAll()
  cutConnections()()
  await expect.poll(countLost).toEqual({ fonts: 0, pictures: 0 })
  const isLoaded = () => page.evaluate(() => [...document.fonts].some(({ status }) => status === 'loaded'))
  await expect.poll(isLoaded).toBe(true)
})

test.each([
  ['/counter', '.number'],
  ['/socials', '.hdl'],
])('%s waits for its fonts, but not for ones that do not come', async (path, selector) => {
  const accounts = [{ platform: 'twitch', handle: 'anna' }]
  await saveSettings({ socialsOverlay: { accounts, presence: { mode: 'always' } } })
  const page = await server.openOverlay(path, {}, async page => {
    await pauseClock(page)
    await page.route('**/*.woff2', () => {})
  })
  const text = page.locator(selector).first()
  await page.clock.runFor(100)
  await text.waitFor({ state: 'attached' })
  expect(await text.isVisible()).toBe(false)
  await page.clock.runFor(500)
  await text.waitFor()

  await page.unrouteAll()
  await page.reload()
  await expect.poll(() => page.clock.runFor(10).then(() => text.isVisible())).toBe(true)
})
