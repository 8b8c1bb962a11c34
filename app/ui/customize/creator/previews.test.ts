import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { startLocalServer } from '#test/local-server.ts'

/** The window with the real overlay in its frame: what is edited shows before it is saved. */

const { openWindow } = await startLocalServer()

async function open(overlay: string) {
  const page = await openWindow('customize-creator', {}, { overlay })
  await page.locator('form.ready').waitFor()
  return { page, preview: page.getByTitle('Live preview').contentFrame() }
}

async function pickFont(page: Page, name: string): Promise<void> {
  await page.locator('.zintra-font-picker__button').click()
  await page.locator('.zintra-font-picker__option', { hasText: name }).click()
}

const expectStyle = (text: Locator, property: 'fontFamily' | 'fontSize') =>
  expect.poll(() => text.evaluate((node, name) => getComputedStyle(node)[name], property))

const loadedFonts = (text: Locator) =>
  text.evaluate(() => [...document.fonts].filter(font => font.status === 'loaded').map(font => font.family))

test.each([
  ['top-gift', '.name-line'],
  ['top-gift-streak', '.name-line'],
  ['gift-tracker', '.value-line'],
  ['leaderboard-likes', '.viewer'],
  ['leaderboard-gifters', '.viewer'],
])('%s: the preview is written in the font that was picked', async (id, line) => {
  const { page, preview } = await open(id)
  await pickFont(page, 'Luckiest Guy')
  const text = preview.locator(`${line} .outlined-fill`).first()
  await expectStyle(text, 'fontFamily').toMatch(/^"Luckiest Guy"/)
  await expect.poll(() => loadedFonts(text)).toContain('Luckiest Guy')
})

test('the preview follows the size of the name', async () => {
  const { page, preview } = await open('top-gift')
  await page.getByLabel('Username Size', { exact: true }).fill('38')
  await expectStyle(preview.locator('.name-line .outlined-fill'), 'fontSize').toBe('38px')
})

test('a name is typed with its blanks, and the preview shows the gift that is picked', async () => {
  const { page, preview } = await open('gift-tracker')
  const imageUrl = 'https://gifts.example.test/heart.svg'
  const headers = { 'access-control-allow-origin': '*' }
  const gifts = [{ giftId: '7934', name: 'Heart Me', coinCount: 1, imageUrl }]
  await page.route(/q=Heart.+M/, route => route.fulfill({ headers, json: { gifts } }))
  await page.route(imageUrl, route =>
    route.fulfill({ contentType: 'image/svg+xml', body: '<svg xmlns="http://www.w3.org/2000/svg"/>' }),
  )
  const box = page.getByLabel('Selected Gift', { exact: true })
  await box.clear()
  await box.pressSequentially('Heart M')
  expect(await box.inputValue()).toBe('Heart M')
  await page.getByRole('button', { name: /^Heart Me 1 coin/ }).click()
  await expect.poll(() => box.inputValue()).toBe('Heart Me')
  await expect.poll(() => preview.locator('.gift img').getAttribute('src')).toBe(imageUrl)
})
