import type { Page } from 'playwright-core'
import { expect, test, vi } from 'vitest'
import type { DesktopApi, GiftArtResult } from '#contracts/bridge.ts'
import { pauseClock } from '#test/browser.ts'
import { startLocalServer } from '#test/local-server.ts'
import { expectToast } from '#test/toasts.ts'

const { port, catalog, openOverlay, openWindow } = await startLocalServer()

const SEEDED = catalog.catalogMeta().total
const MARKUP = '<b onclick="alert(1)">Bold</b>'
catalog.upsertAvailableGifts([
  { id: 1, name: MARKUP, diamond_count: 30_000, image: { url_list: [`http://127.0.0.1:${port}/no.png`] } },
  {
    id: 2,
    name: 'Comet',
    diamond_count: 1500,
    image: { url_list: [`http://127.0.0.1:${port}/zintra-logo.png`] },
  },
  ...Array.from({ length: 345 - SEEDED }, (_, index) => ({
    id: 100 + index,
    name: `Gift ${index}`,
    diamond_count: 20,
  })),
])

async function openGiftBrowser(desktop?: Partial<DesktopApi>): Promise<Page> {
  const page = await openWindow('dashboard', desktop)
  await page.click('[data-panel=giftbrowser]')
  await page.locator('.gift-card').first().waitFor()
  return page
}

const cards = (page: Page) => page.locator('.gift-card')
const card = (page: Page, name: string) => cards(page).filter({ hasText: name })
const names = (page: Page) => page.locator('.gift-card h3').allTextContents()
const search = (page: Page, text: string) => page.getByPlaceholder('Search gift name').fill(text)

test('shows the catalog page by page', async () => {
  const page = await openGiftBrowser()
  for (const [shown, more] of [
    [120, 'Load More Gifts (120/347)'],
    [240, 'Load More Gifts (240/347)'],
  ] as const) {
    await page.getByText(`${shown} showing`).waitFor()
    expect(await cards(page).count()).toBe(shown)
    await page.getByText(more).click()
  }
  await page.getByText('347 showing').waitFor()
  expect(await cards(page).count()).toBe(347)
  expect(await page.locator('.load-more').count()).toBe(0)

  await page.click('[data-panel=giftbrowser]')
  await page.getByText('120 showing').waitFor()
})

test('asks once for a search typed in a run, and clears it with all other filters', async () => {
  const page = await openGiftBrowser()
  const searches: string[] = []
  page.on('request', request => {
    const q = new URL(request.url()).searchParams.get('q')
    if (q) searches.push(q)
  })
  // Its own time, so that a busy machine does not type more slowly.
  await pauseClock(page)
  for (const letter of 'comet') {
    await page.getByPlaceholder('Search gift name').press(letter)
    await page.clock.runFor(100)
  }
  await page.clock.runFor(100)
  await page.clock.resume()
  await expect.poll(() => names(page)).toEqual(['Comet'])
  expect(searches).toEqual(['comet'])

  await page.getByLabel('Sort').selectOption('Value Descending')
  await page.getByRole('combobox', { name: 'Show', exact: true }).selectOption('Starter Gifts')
  await page.getByText('0 matched').waitFor()
  await page.getByText('Nothing matches these filters').waitFor()
  await search(page, '')
  await expect.poll(() => cards(page).count()).toBe(SEEDED)

  await page.getByText('Clear Filters').click()
  await page.getByText('347 matched').waitFor()
  expect(await page.getByLabel('Sort').inputValue()).toBe('coin_asc')
})

test('a gift is drawn as text, with a letter where its picture fails', async () => {
  const page = await openGiftBrowser()
  await page.getByLabel('Sort').selectOption('Value Descending')
  const [broken, whole] = [card(page, '30,000 Coins'), card(page, '1,500 Coins')]
  await broken.locator('.gift-placeholder').waitFor()
  expect(await broken.locator('h3').textContent()).toBe(MARKUP)
  await expect
    .poll(() => whole.getByAltText('Comet').evaluate((picture: HTMLImageElement) => picture.naturalWidth))
    .toBeGreaterThan(0)
  expect(await card(page, 'Gift 1').first().getByTitle('Download').count()).toBe(0)
})

test('a test gift crosses the overlays and counts as seen', async () => {
  const [page, giftFeed] = [await openGiftBrowser(), await openOverlay('/gift-feed')]
  await search(page, 'comet')
  const comet = card(page, 'Comet')
  for (const hits of ['1 live hit', '2 live hits']) {
    await comet.getByText('Test').click()
    await comet.getByText(new RegExp(`^Seen .+ · ${hits}$`)).waitFor()
  }
  await expect.poll(() => giftFeed.getByText('Comet').count()).toBe(2)
})

test('saves one picture at a time and says how it went', async () => {
  const saveGiftArt = vi.fn<DesktopApi['saveGiftArt']>()
  const page = await openGiftBrowser({ saveGiftArt })
  await page.getByLabel('Sort').selectOption('Value Descending')
  const download = card(page, 'Comet').getByTitle('Download')
  let answer = (_result: GiftArtResult) => {}
  saveGiftArt.mockImplementationOnce(
    () =>
      new Promise(resolve => {
        answer = resolve
      }),
  )
  await download.click()
  await expect.poll(() => page.locator('.icon-button:disabled[aria-busy=true]').count()).toBe(2)
  answer({ status: 'ok', giftId: '2', name: 'Comet', filePath: '/home/anna/Comet-2.png' })
  await expectToast(page, 'Saved Comet to /home/anna/Comet-2.png')
  expect(saveGiftArt.mock.calls).toEqual([['2']])

  saveGiftArt.mockResolvedValueOnce({ status: 'canceled', name: 'Comet' })
  await download.click()
  await expectToast(page, 'Download canceled')

  saveGiftArt.mockRejectedValueOnce(new Error('Gift art is too large to download.'))
  await download.click()
  await expectToast(page, 'Gift art is too large to download.')
  expect(await download.isEnabled()).toBe(true)
})

test('a refused refresh gives the reason, and a failed load can be tried again', async () => {
  const page = await openGiftBrowser()
  await page.getByText('Refresh Catalog').click()
  await expectToast(page, 'Add your TikTok username before refreshing')
  await page.getByText('Last refresh failed').waitFor()

  await page.route('**/catalog/**', route => route.abort())
  await page.click('[data-panel=giftbrowser]')
  await expectToast(page, 'Could not load gifts right now')
  await page.getByText('0 matched').waitFor()
  expect(await cards(page).count()).toBe(0)
  await page.unroute('**/catalog/**')
  await page.getByText('Load More Gifts (0/347)').click()
  await page.getByText('120 showing').waitFor()
})
