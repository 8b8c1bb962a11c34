import { expect, test } from 'vitest'
import { startLocalServer } from '#test/local-server.ts'
import { createManualClock } from '#test/manual-clock.ts'
import { expectToast } from '#test/toasts.ts'

const { clock, advance } = createManualClock()
const { battle, openWindow, openOverlay, saveSettings } = await startLocalServer(clock)

test('"Test Placement" shows where the overlay sits, and claims nothing while a battle has its place', async () => {
  const show = await openOverlay('/battle')
  const page = await openWindow('dashboard')
  await page.click('[data-panel=chatbattle]')
  const tryIt = page.getByRole('button', { name: 'Test Placement' })
  await tryIt.click()
  await expectToast(page, 'placement skeleton shown')
  await show.getByText('Placement').waitFor()

  battle.startBattle()
  await tryIt.click()
  await expectToast(page, 'A battle is on.')
})

test('the card says when the next battle may start', async () => {
  battle.cancelBattle()
  battle.runTestBattle([])
  while (battle.getBattleStatus().active) advance(100)
  const page = await openWindow('dashboard')
  await page.click('[data-panel=chatbattle]')
  const status = () => page.textContent('#battle-val')
  await expect.poll(status).toBe('Next battle in 5 min')
  for (const [ms, enabled, text] of [
    [0, false, 'Idle'],
    [255_000, true, 'Next battle in 45 s'],
    [45_000, true, 'Idle'],
  ] as const) {
    advance(ms)
    await saveSettings({ battleOverlay: { enabled } })
    await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
    await expect.poll(status).toBe(text)
  }
})
