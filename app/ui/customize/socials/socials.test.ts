import { beforeEach, expect, test, vi } from 'vitest'
import { socialsOverlayDefaults } from '#contracts/settings/socials-overlay.ts'
import { settings } from '#core/settings/store.ts'
import { startLocalServer } from '#test/local-server.ts'

const { openWindow, saveSettings } = await startLocalServer()

const stored = { ...socialsOverlayDefaults, enabled: false, skin: 'retro', barColor: '#112233' }
beforeEach(() => saveSettings({ socialsOverlay: stored }))

async function open() {
  const windowClose = vi.fn()
  const page = await openWindow('customize-socials', { windowClose })
  async function save() {
    await page.getByText('Save Changes').click()
    await expect.poll(() => windowClose.mock.calls.length).toBe(1)
    return settings.getSettings().socialsOverlay
  }
  return { page, save }
}

test('previews the look while socials are off, and saves it without touching what the dashboard has saved meanwhile', async () => {
  const { page, save } = await open()
  await page.getByText('Sample accounts shown.').waitFor()
  await page.getByRole('button', { name: 'Icon Dock' }).click()
  await page.frameLocator('iframe').locator('.skin-retro.tr-fade > .sc-dock.shown').waitFor()
  expect(await page.getByRole('radio', { name: 'Fade' }).isChecked()).toBe(true)
  expect(await page.getByRole('radio', { name: 'One color' }).isDisabled()).toBe(true)

  await page.getByRole('button', { name: 'Background, auto' }).click()
  expect(await page.getByLabel('Background, picker').inputValue()).toBe('#efe3d3')
  await page.getByRole('textbox', { name: 'Border', exact: true }).fill('#12ABEF')
  const icons = page.getByRole('textbox', { name: 'Icons', exact: true })
  await icons.fill('#12AB')
  await page.getByText('Save Changes').click()
  expect(await icons.evaluate(field => field === document.activeElement)).toBe(true)
  await icons.fill('')

  const meanwhile = {
    enabled: true,
    scale: 140,
    accounts: [{ platform: 'x', handle: 'me', label: '', enabled: true }],
  }
  await saveSettings({ socialsOverlay: meanwhile })
  expect(await save()).toEqual({
    ...stored,
    ...meanwhile,
    layout: 'dock',
    transition: 'roll',
    barColor: '',
    borderColor: '#12abef',
  })
})

test('"Reset" takes back the look alone', async () => {
  const { page, save } = await open()
  await page.getByText('Reset', { exact: true }).click()
  expect(await save()).toEqual({ ...socialsOverlayDefaults, enabled: false })
})

test('Save stays off until a read has succeeded', async () => {
  const { page, save } = await open()
  await page.route('**/settings', route => route.abort())
  await page.reload()
  await page.getByRole('alert').waitFor()
  expect(await page.getByText('Save Changes').isDisabled()).toBe(true)

  await page.unroute('**/settings')
  await page.getByText('Try again').click()
  await page.locator('form.ready').waitFor()
  await page.getByText('Reset', { exact: true }).click()
  expect(await save()).toEqual({ ...socialsOverlayDefaults, enabled: false })
})
