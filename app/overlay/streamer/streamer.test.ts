import { expect, test } from 'vitest'
import { call } from '#test/http-call.ts'
import { startLocalServer } from '#test/local-server.ts'
import { cutOff } from '#test/overlay-page.ts'

const { openOverlay, openWindow, port, saveSettings, settings } = await startLocalServer()
const lookup = { platform: 'epic', username: 'Nova' }
const modes = { mode2v2: { rank: 'Champion I', division: 'Division II', mmr: 1100, peak: 1200 } }

test('"/" follows the card and its settings, and shows nobody but the saved player', async () => {
  await saveSettings({ streamerCard: { lookup } })
  const page = await openOverlay('/')
  const shown = async () => (await page.innerText('body')).replace(/\s+/g, ' ').trim()
  expect(await shown()).toBe('')
  expect(await call(port, '/streamer-card', { body: { lookup, modes } })).toMatchObject({ status: 400 })
  await call(port, '/streamer-card', { body: { lookup, username: '<i>Nova', modes } })

  const head = '<i>Nova Champion I 2v2 Doubles Division II'
  for (const [streamerCard, text] of [
    [{}, `${head} 1100 MMR`],
    [{ showPeakAsMmr: true }, `${head} 1200 PEAK MMR`],
    [{ showCompactPeak: true }, `${head} 1100 MMR Peak 1200`],
    [{ enabled: false }, ''],
    [{ enabled: true, mode: 'modeHoops' }, '<i>Nova Unranked Hoops'],
    [{ lookup: { username: 'Other' } }, ''],
  ] as const) {
    await saveSettings({ streamerCard })
    await expect.poll(shown).toBe(text)
  }
})

test('a source narrower than the card shows the whole card', async () => {
  await saveSettings({ streamerCard: { lookup, enabled: true, mode: 'mode2v2' } })
  await call(port, '/streamer-card', { body: { lookup, username: 'Nova', modes } })
  const page = await openOverlay('/streamer', { viewport: { width: 400, height: 150 } })
  await expect.poll(() => cutOff(page.locator('.name, .rank, .mmr'))).toEqual([])
})

test('its window previews a sample and saves the look, and leaves the player alone', async () => {
  await saveSettings({ streamerCard: { enabled: false, lookup: { username: 'Other' }, skinGlow: 5 } })
  const page = await openWindow('customize-streamer')
  await page.getByRole('button', { name: 'Reset' }).click()
  await page.getByRole('button', { name: 'Foil' }).click()
  await page.frameLocator('iframe').locator('[data-skin=foil]').getByText('YourName').waitFor()
  await page.getByRole('button', { name: 'Save Changes' }).click()
  await expect
    .poll(() => settings.getSettings().streamerCard)
    .toMatchObject({ skin: 'foil', skinGlow: 60, enabled: false, lookup: { username: 'Other' } })
})
