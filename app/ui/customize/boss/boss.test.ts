import { expect, test, vi } from 'vitest'
import { bossOverlayDefaults } from '#contracts/settings/boss-overlay.ts'
import { startLocalServer } from '#test/local-server.ts'

const { openWindow, saveSettings, settings } = await startLocalServer()

test('previews each edit, saves them without the volume that the card has set meanwhile, and forgets them on Cancel', async () => {
  const windowClose = vi.fn()
  const page = await openWindow('customize-boss', { windowClose })
  const preview = page.frameLocator('iframe')
  await page.getByRole('radio', { name: 'Wraith' }).check()
  await page.getByRole('button', { name: 'Neon' }).click()
  await page.getByLabel('Boss Title').fill(' Grumpy ')
  await page.getByLabel('Base HP').fill('5003')
  await preview.locator('[data-theme=neon] .title', { hasText: 'Grumpy' }).waitFor()
  await preview.locator('[data-frame^=wraith]').waitFor()

  await saveSettings({ bossOverlay: { soundVolume: 0.4 } })
  await page.getByText('Save Changes').click()
  await expect.poll(() => windowClose.mock.calls.length).toBe(1)
  expect(settings.getSettings().bossOverlay).toEqual({
    ...bossOverlayDefaults,
    character: 'wraith',
    theme: 'neon',
    title: 'Grumpy',
    maxHp: 5003,
    soundVolume: 0.4,
  })

  await page.getByLabel('Boss Title').fill('Gentle')
  const unsaved = () => page.evaluate(() => window.customizeUnsaved())
  await expect.poll(unsaved).toBe('Boss Battle')
  await page.getByText('Cancel').click()
  await expect.poll(() => windowClose.mock.calls.length).toBe(2)
  expect(await unsaved()).toBeUndefined()
})
