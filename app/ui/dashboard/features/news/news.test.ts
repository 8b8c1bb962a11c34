import { expect, test, vi } from 'vitest'
import type { Announcement } from '#contracts/features/news.ts'
import { pauseClock } from '#test/browser.ts'
import { startLocalServer } from '#test/local-server.ts'

const server = await startLocalServer()
const article = (title: string) => ({
  title,
  href: `https://maker.test/${title}`,
  excerpt: 'Add a browser source and paste its address.',
  date: '3 May',
  author: 'Ann',
  alt: '',
})

test('the cards open their links, rest out of sight, and a note is shown once', async () => {
  const download = { url: 'https://files.maker.test/a.exe', label: 'Get it' }
  let announcement: Announcement = {
    mode: 'update',
    version: '1.2.0',
    kicker: 'Version 1.2',
    title: '<b>New</b> bosses',
    body: 'A new version is ready to download.',
    changelog: ['Three more bosses', 'A quicker start'],
    download,
  }
  const openExternal = vi.fn(async (_url: string) => true)
  const getCommunity = vi.fn(async () => ({ online: 1, invite: 'https://discord.gg/a' }))
  const page = await server.openWindow('dashboard', {
    openExternal,
    getCommunity,
    getAnnouncement: async () => ({ failed: false, announcement }),
    getArticles: async () => [article('First'), article('Second')],
  })
  const press = (name: string) => page.getByRole('button', { name }).dispatchEvent('click')
  const shownArticle = () => page.locator('.article b').textContent()
  await page.getByText('<b>New</b> bosses').waitFor()
  await page.getByText('1 member online').waitFor()
  await press('Get it')
  await press('Join Discord')
  await press('Dismiss')

  announcement = { ...announcement, mode: 'whatsnew', download: undefined }
  await page.reload()
  await press('Dismiss')
  await pauseClock(page)
  await page.reload()
  const afterAFrame = () => page.clock.runFor(200).then(() => page.locator('.article').count())
  await expect.poll(afterAFrame).toBe(1)
  expect(await page.locator('#update-banner').count()).toBe(0)
  await page.clock.runFor(7500)
  expect(await shownArticle()).toBe('Second')
  await press('Second')
  await expect
    .poll(() => openExternal.mock.calls.flat())
    .toEqual([download.url, 'https://discord.gg/a', 'https://maker.test/Second'])

  await page.locator('[data-panel="tts"]').dispatchEvent('click')
  await page.clock.runFor(200)
  getCommunity.mockClear()
  await page.clock.runFor(63_000)
  expect(await shownArticle()).toBe('Second')
  expect(getCommunity).not.toHaveBeenCalled()
})
