import { expect, test } from 'vitest'
import { activeTitle, click, clickBlindly, press, startDesk, type, visibleTitles } from '#test/desk.ts'
import { createUser, enterBrowser, startDesktop } from '#test/desktop.ts'
import type { Answer } from '#test/live-room/host.ts'
import { startSite } from '#test/live-room/site.ts'

test("a new streamer's first minutes, with a mouse and a keyboard", async () => {
  await startDesk()
  const site = await startSite()
  const loginPage = Promise.withResolvers<Answer>()
  site.routes['/login'] = () => loginPage.promise
  site.routes['/signin'] = () => ({ body: '<button onclick="document.title = `signed in`">Next</button>' })
  const { dataRoot, readSettings } = await createUser({ consent: undefined })
  const desktop = await startDesktop(dataRoot)

  const gate = await desktop.shown('onboarding')
  await click(gate.getByRole('button', { name: 'Get started' }))
  for (const policy of ['Terms of Service', 'Privacy Policy']) {
    await click(gate.getByRole('document', { name: policy }))
    await press('End')
  }
  await click(gate.getByLabel('18 years or older'))
  await click(gate.getByRole('button', { name: 'Accept & continue' }))

  const dashboard = await desktop.shown('dashboard')
  await dashboard.locator('[data-panel=home][aria-current]').waitFor()
  await click(dashboard.getByLabel('TikTok @username'))
  await type('streamer')
  await click(dashboard.getByRole('button', { name: 'Save Username' }))
  await expect.poll(() => readSettings().tiktokUsername).toBe('streamer')

  await click(dashboard.locator('[data-panel=tts]'))
  const card = dashboard.getByRole('article', { name: 'TTS', exact: true })
  await click(card.getByRole('button', { name: 'Customize' }).first())
  const customize = await desktop.shown('customize-creator')
  const isInFront = dashboard.evaluate(() => new Promise(resolve => addEventListener('focus', resolve)))
  await clickBlindly(dashboard.locator('[data-panel=settings]'))
  await isInFront
  await expect.poll(activeTitle).toContain('Customize')
  await click(customize.getByLabel('Queue Limit'))
  await press('ctrl+a')
  await type('7')
  await click(customize.getByRole('button', { name: 'Save', exact: true }))
  await expect.poll(() => readSettings().ttsOverlay?.queueLimit).toBe(7)
  await expect.poll(desktop.windows).toEqual(['dashboard'])

  await click(dashboard.locator('[data-panel=home]'))
  await click(dashboard.getByRole('button', { name: 'Connect TikTok' }))
  await expect.poll(() => site.count('/login')).toBe(1)
  // No empty window stands about while its page is on the way.
  await expect.poll(visibleTitles).toEqual(['Zintra'])
  loginPage.resolve({
    body: `<button onclick="open('https://www.tiktok.com/signin', '', 'width=500,height=600')">Google</button>`,
  })
  const login = await enterBrowser(dataRoot, 'zintra-tiktok-login')
  const claims = login.pages()[0]!.evaluate(() => {
    const { brands } = Reflect.get(navigator, 'userAgentData') as { brands: { version: string }[] }
    const [, version] = /Chrome\/(\d+)/.exec(navigator.userAgent)!
    return brands.some(brand => brand.version === version)
  })
  expect(await claims).toBe(true)
  const popup = login.waitForEvent('page')
  await click(login.pages()[0]!.getByRole('button', { name: 'Google' }))
  const signIn = await popup
  await expect.poll(() => signIn.evaluate(() => [outerWidth, outerHeight])).toEqual([520, 720])
  await click(signIn.getByRole('button', { name: 'Next' }))
  await expect.poll(() => signIn.title()).toBe('signed in')

  for (const page of [signIn, login.pages()[0]!]) {
    await press('alt+F4')
    await expect.poll(() => page.isClosed()).toBe(true)
  }
  await expect.poll(activeTitle).toBe('Zintra')
  await press('alt+F4')
  expect(await desktop.ended()).toBe(0)
})
