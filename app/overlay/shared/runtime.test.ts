import type { Page } from 'playwright-core'
import { describe, expect, test } from 'vitest'
import { FONTS } from '#contracts/fonts.ts'
import type { OverlayPanelSettings } from '#contracts/settings/overlay-panel.ts'
import { openEmptyPage } from '#test/browser.ts'
import { startLocalServer } from '#test/local-server.ts'
import type { ZintraCreator } from './creator-mvp.ts'
import type { ZintraFonts } from './font-registry.ts'
import type { ZintraMotion } from './overlay-motion.ts'
import type { SocketStatus, ZintraSocket } from './socket-connect.ts'
import type { ZintraSafeUrl } from './url-safe.ts'

/** The page-wide objects, as a page finds them that loads their scripts by address. */

interface PageWindow {
  ZintraCreator: typeof ZintraCreator
  ZintraFonts: typeof ZintraFonts
  ZintraMotion: typeof ZintraMotion
  ZintraSafeUrl: typeof ZintraSafeUrl
  ZintraSocket: typeof ZintraSocket
  /** What the tests note down. */
  heard: string[]
}
declare const window: PageWindow

const { port, saveSettings, cutConnections } = await startLocalServer()

async function openRuntime(query: string, ...scripts: string[]): Promise<Page> {
  const page = await openEmptyPage(`http://127.0.0.1:${port}`, query)
  for (const url of scripts) await page.addScriptTag({ url })
  await page.evaluate(() => {
    window.heard = []
  })
  return page
}
const heardBy = (page: Page) => page.evaluate(() => window.heard)

describe('the socket', () => {
  const SCRIPTS = ['/socket.io/socket.io.js', '/shared/socket-connect.js']

  async function connect(query = '', prepare?: (page: Page) => Promise<unknown>): Promise<Page> {
    const page = await openRuntime(query, ...SCRIPTS)
    await prepare?.(page)
    await page.evaluate(() => {
      window.ZintraSocket.connect({ onStatus: status => window.heard.push(status) })
    })
    await expectStatus(page, 'connected')
    return page
  }
  const expectStatus = (page: Page, status: SocketStatus) =>
    expect.poll(async () => (await heardBy(page)).at(-1)).toBe(status)

  test('comes back by itself, and the page gets settings that it has missed', async () => {
    const theme = (name: string) => saveSettings({ goalsOverlay: { theme: name } })
    await theme('crystal')
    const page = await openRuntime('', ...SCRIPTS)
    await page.evaluate(async () => {
      const { connect, watchSettings } = window.ZintraSocket
      const watcher = watchSettings(
        ({ goalsOverlay }) => goalsOverlay,
        ({ goalsOverlay }) => window.heard.push(`missed ${goalsOverlay.theme}`),
      )
      watcher.seed(await (await fetch('/settings')).json())
      const socket = connect({
        onStatus: status => window.heard.push(status),
        onResync: () => watcher.resync().then(() => window.heard.push('read')),
      })
      socket.on('overlay-config-update', ({ goalsOverlay }) =>
        window.heard.push(`pushed ${goalsOverlay?.theme}`),
      )
    })
    await expect.poll(() => heardBy(page)).toEqual(['connected', 'read'])
    await theme('neon')
    await expect.poll(() => heardBy(page)).toEqual(['connected', 'read', 'pushed neon'])

    const reconnect = cutConnections()
    await expectStatus(page, 'reconnecting')
    // The look that the page was seeded with, which it no longer has.
    await theme('crystal')
    reconnect()
    await expect.poll(async () => (await heardBy(page)).slice(-2)).toEqual(['missed crystal', 'read'])
    expect(await heardBy(page)).toContain('disconnected')
  })

  test('loads the page anew after an update, and only then', async () => {
    let version = 'old'
    const page = await openRuntime('')
    // The server's own would change under the pages of other tests.
    await page.route('**/shared/socket-connect.js', async route => {
      const response = await route.fetch()
      return route.fulfill({ response, headers: { ...response.headers(), etag: version } })
    })
    for (const url of SCRIPTS) await page.addScriptTag({ url })
    await page.evaluate(() => {
      window.ZintraSocket.connect({ onStatus: status => window.heard.push(status) })
    })
    await expectStatus(page, 'connected')
    cutConnections()()
    await expect.poll(() => heardBy(page)).toEqual(['connected', 'disconnected', 'connected'])

    version = 'new'
    const reloaded = page.waitForEvent('load')
    cutConnections()()
    await reloaded
  })

  test('does not wait for its next attempt when the page comes into view', async () => {
    const page = await connect('', page => page.clock.install())
    await page.clock.pauseAt(Date.now() + 60_000)
    const reconnect = cutConnections()
    await expectStatus(page, 'disconnected')
    reconnect()
    await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
    await expectStatus(page, 'connected')
  })

  test('shows its state where that is asked for, except in previews', async () => {
    const page = await connect('?customize&zintraStatus=1')
    await page.getByText('● Zintra connected').waitFor()
    const reconnect = cutConnections()
    await page.getByText('⟳ Reconnecting to Zintra…').waitFor()
    reconnect()
    await page.getByText('● Zintra connected').waitFor()

    for (const query of ['', '?preview=1&zintraStatus=1']) {
      expect(await (await connect(query)).getByText('Zintra connected').count()).toBe(0)
    }
  })
})

describe('fonts', () => {
  test('all come from the local server', async () => {
    const page = await openRuntime('')
    const foreign: string[] = []
    page.on('request', request => {
      if (new URL(request.url()).port !== String(port)) foreign.push(request.url())
    })
    const loaded = await page.evaluate(
      families =>
        Promise.all(
          families.map(async family => (await document.fonts.load(`700 16px "${family}"`)).length > 0),
        ),
      FONTS.map(font => font.family),
    )
    expect(loaded).toEqual(FONTS.map(() => true))
    expect(foreign).toEqual([])
  })

  test('can be picked by pointer and by keys, and the form hears of each pick once', async () => {
    const page = await openRuntime('', '/shared/font-registry.js')
    await page.evaluate(() => {
      document.body.innerHTML = '<form><input value="Space Grotesk"><div></div></form>'
      const input = document.querySelector('input')!
      window.ZintraFonts.renderPicker(document.querySelector('div'), { input, value: 'family' })
      for (const type of ['input', 'change', 'zintra-font-change']) {
        document
          .querySelector('form')!
          .addEventListener(type, () => window.heard.push(`${type} ${input.value}`))
      }
    })
    const button = page.getByRole('button', { expanded: false })
    const pick = (family: string) =>
      ['input', 'change', 'zintra-font-change'].map(type => `${type} ${family}`)

    await button.press('ArrowDown')
    await page.keyboard.press('ArrowDown')
    await page.keyboard.press('Enter')
    expect(await heardBy(page)).toEqual(pick('Bungee'))
    await button.click()
    await page.getByRole('option', { name: 'Nunito' }).click()
    expect(await heardBy(page)).toEqual([...pick('Bungee'), ...pick('Nunito')])

    await button.press('Enter')
    await page.keyboard.press('ArrowUp')
    expect(
      await page.getByRole('option', { name: 'Nunito' }).evaluate(row => row === document.activeElement),
    ).toBe(true)
    await page.keyboard.press('Escape')
    expect(await page.getByRole('listbox').isVisible()).toBe(false)
  })
})

describe('helpers of simple pages', () => {
  test('a picture is taken from whole web addresses only', async () => {
    const addresses = {
      '\u00a0HTTPS://CDN.Example/a b.png ': 'https://cdn.example/a%20b.png',
      'ftp://cdn.example/a.png': 'none',
      '//cdn.example/a.png': 'none',
      'data:image/png;base64,AAAA': 'none',
      'https://': 'none',
    }
    const page = await openRuntime('', '/shared/url-safe.js')
    const safe = await page.evaluate(
      values => values.map(value => window.ZintraSafeUrl.safeImgUrl(value, 'none')),
      [...Object.keys(addresses), 7],
    )
    expect(safe).toEqual([...Object.values(addresses), 'none'])
  })

  test('the page moves little when the setting or the viewer wants it', async () => {
    const page = await openRuntime('', '/shared/overlay-motion.js')
    const tierAfter = (setting: unknown) =>
      page.evaluate(setting => {
        window.ZintraMotion.set(setting)
        return document.documentElement.dataset.motion
      }, setting)
    expect([await tierAfter('low'), await tierAfter('Low')]).toEqual(['low', 'full'])
    await page.emulateMedia({ reducedMotion: 'reduce' })
    await page.locator('[data-motion=low]').waitFor({ state: 'attached' })
    expect(await tierAfter('full')).toBe('low')
  })

  test('the body wears the settings, and is hidden only on a show', async () => {
    const classesAt = async (query: string) => {
      const page = await openRuntime(query, '/shared/creator-mvp.js')
      return page.evaluate(() => {
        const { applyBodyConfig } = window.ZintraCreator
        applyBodyConfig<OverlayPanelSettings>({ theme: 'rose', position: 'topLeft' })
        applyBodyConfig<OverlayPanelSettings>(
          { theme: 'neon', enabled: false },
          { theme: 'rose', position: 'center' },
        )
        return document.body.className
      })
    }
    expect(await classesAt('')).toBe('theme-neon position-center overlay-disabled')
    expect(await classesAt('?preview')).toBe('preview-mode theme-neon position-center')
  })

  test('what viewers wrote goes into markup as text', async () => {
    const page = await openRuntime('', '/shared/creator-mvp.js')
    const markup = await page.evaluate(() => {
      const { avatar, giftImage, platformBadge } = window.ZintraCreator
      return [
        avatar({ displayName: 'anna' }),
        avatar({ displayName: '<b>' }),
        avatar({}),
        avatar({ avatarUrl: '"><script>' }),
        giftImage({}),
        platformBadge('twitch'),
        platformBadge(),
      ]
    })
    expect(markup).toEqual([
      '<span class="avatar">A</span>',
      '<span class="avatar">&lt;</span>',
      '<span class="avatar">?</span>',
      '<span class="avatar"><img src="&quot;&gt;&lt;script&gt;" alt=""></span>',
      '<span class="gift-img">◆</span>',
      '<span class="platform platform-twitch">T</span>',
      '<span class="platform platform-tiktok">♪</span>',
    ])
  })
})
