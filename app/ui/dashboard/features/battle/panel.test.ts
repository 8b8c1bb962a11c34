import { test } from 'vitest'
import { startLocalServer } from '#test/local-server.ts'
import { createManualClock } from '#test/manual-clock.ts'
import { expectToast } from '#test/toasts.ts'

const { battle, openWindow, openOverlay } = await startLocalServer(createManualClock().clock)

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
