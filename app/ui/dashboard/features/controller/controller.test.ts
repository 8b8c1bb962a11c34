import { expect, test } from 'vitest'
import { injectGamepads, plugIn } from '#test/features/gamepad.ts'
import { startLocalServer } from '#test/local-server.ts'
import { untilReady } from '#test/window-page.ts'

const { openWindow, settings } = await startLocalServer()

test('the panel changes the base alone, and hears of a pad only from its own preview', async () => {
  const page = await openWindow('dashboard')
  await injectGamepads(page)
  await page.reload()
  await untilReady(page)
  await page.click('[data-panel=controlleroverlays]')
  const card = page.locator('#ov-controller-card')

  const before = settings.getSettings().controllerOverlay
  await page.getByRole('button', { name: 'Xbox' }).click()
  await card.frameLocator('iframe').locator('#ctrl-xbox.active').waitFor()
  expect(settings.getSettings().controllerOverlay).toEqual({ ...before, controllerType: 'xbox' })

  const pad = await plugIn(page.frame({ url: /\/controller$/ })!, 'Xbox Series Controller')
  await card.getByText('● Current Gamepad: Xbox Series X/S').waitFor()
  await page.evaluate(async () => {
    postMessage({ type: 'gamepad-info', name: 'Impostor' }, '*')
    await new Promise(heard => addEventListener('message', () => requestAnimationFrame(heard)))
  })
  expect(await card.getByText('Impostor').count()).toBe(0)
  expect(await card.getByText('connect controller for live input').count()).toBe(0)

  await pad.unplug()
  await card.getByText('◌ No controller detected').waitFor()
  await card.getByText('connect controller for live input').waitFor()

  // One that goes while the preview holds no page: the next page's list is empty.
  await plugIn(page.frame({ url: /\/controller$/ })!, 'Xbox Series Controller')
  await card.getByText('● Current Gamepad: Xbox Series X/S').waitFor()
  await page.click('[data-panel=home]')
  await card.locator('iframe').waitFor({ state: 'detached' })
  await page.click('[data-panel=controlleroverlays]')
  await card.getByText('◌ No controller detected').waitFor()
})
