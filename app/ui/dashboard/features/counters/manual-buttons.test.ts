import { mkdirSync, rmSync } from 'node:fs'
import { expect, test } from 'vitest'
import { STORE_PATH } from '#core/counters/counters-file.ts'
import { pauseClock } from '#test/browser.ts'
import { startLocalServer } from '#test/local-server.ts'
import { expectToast } from '#test/toasts.ts'

const { counters, openWindow, saveSettings } = await startLocalServer()

test('the buttons count by the saved step, clear on second thought, and tell of a failure', async () => {
  await saveSettings({ counterOverlay: { step: 5 } })
  const page = await openWindow('dashboard')
  await page.click('[data-panel=overlays]')
  const card = page.locator('#ov-counter-card')

  await card.getByRole('button', { name: 'Take away' }).click()
  await expect.poll(() => counters.counterPublic().value).toBe(-5)
  const addLoss = page.getByRole('button', { name: 'Add loss' })
  await addLoss.dblclick()
  await expect.poll(() => counters.winlossPublic().losses).toBe(2)
  // A held key repeats itself.
  await addLoss.focus()
  for (let time = 0; time < 3; time++) await page.keyboard.down('Enter')
  await page.keyboard.up('Enter')
  await addLoss.click()
  await expect.poll(() => counters.winlossPublic().losses).toBe(4)

  await pauseClock(page)
  const clear = card.getByRole('button', { name: /Clear|Click again to reset/ })
  await clear.click({ clickCount: 3 })
  const untilTakenBack = () =>
    expect.poll(() => page.clock.runFor(1000).then(() => clear.textContent())).toContain('Clear')
  await untilTakenBack()
  await clear.focus()
  await page.keyboard.down('Enter')
  await page.clock.runFor(1000)
  // The key's own repeat.
  await page.keyboard.down('Enter')
  await page.keyboard.up('Enter')
  await untilTakenBack()
  expect(counters.counterPublic().value).toBe(-5)
  await clear.click()
  await page.clock.runFor(1000)
  await clear.click()
  await expect.poll(() => counters.counterPublic().value).toBe(0)

  rmSync(STORE_PATH)
  mkdirSync(STORE_PATH)
  await page.getByRole('button', { name: 'Undo last' }).click()
  await expectToast(page, 'The new count is shown, but could not be saved. Is the disk full?')
  rmSync(STORE_PATH, { recursive: true })

  await page.route('**/winloss/win', route => route.abort())
  await page.getByRole('button', { name: 'Add win' }).click()
  await expectToast(page, 'Could not change the count')
})
