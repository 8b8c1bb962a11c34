import { expect, test } from 'vitest'
import { LEGAL } from '#contracts/legal-copy.ts'
import { openPage } from '#test/browser.ts'
import { startDesktop } from '#test/desktop.ts'
import { createDataRoot, findFreePort } from '#test/programs.ts'
import { startRankSite } from '#test/services/rank-site.ts'

const site = await startRankSite()
process.env.ZINTRA_RANK_SITE_URL = site.address

test('"Look up" fills an open overlay, a hanging lookup holds up no quit, and the card outlives it', async () => {
  const port = await findFreePort()
  const dataRoot = createDataRoot({
    port,
    eventApi: { enabled: false },
    overlayHost: { enabled: false },
    consent: { acceptedVersion: LEGAL.version, accepted18Plus: true, acceptedAt: null },
  })
  const first = await startDesktop(dataRoot)
  const dashboard = await first.shown('dashboard')
  const overlay = await openPage(`http://127.0.0.1:${port}/streamer`)

  await dashboard.click('[data-panel=overlays]')
  const card = dashboard.locator('#ov-streamer-card')
  await card.getByRole('button', { name: 'Look up' }).click()
  await card.getByText('Enter the exact in-game username first.').waitFor()
  await card.getByTitle('Xbox').click()
  await card.getByPlaceholder('Enter Xbox Gamertag').fill(' Nova ')
  await dashboard.keyboard.press('Enter')
  await card.getByText('Nova <b>: Diamond II (1012 MMR). Refreshes every 5 minutes.').waitFor()
  await overlay.getByText('Diamond II').waitFor()

  await dashboard.evaluate(() => void window.desktopApi!.runRankLookup({ platform: 'xbl', username: 'hang' }))
  await expect.poll(() => site.asked).toContain('/profile/Xbox/hang')
  const closedAt = Date.now()
  await dashboard.evaluate(() => window.desktopApi!.windowClose())
  expect(await first.ended()).toBe(0)
  // Left to itself, the lookup would have kept its window for 30 s.
  expect(Date.now() - closedAt).toBeLessThan(20_000)

  // Where nobody answers, so that the rank can only have come from the disk.
  process.env.ZINTRA_RANK_SITE_URL = `http://127.0.0.1:${await findFreePort()}`
  await (await startDesktop(dataRoot)).shown('dashboard')
  await overlay.reload()
  await overlay.getByText('Diamond II').waitFor()
  await overlay.getByText('Nova <b>').waitFor()
})
