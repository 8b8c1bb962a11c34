import { expect, test, vi } from 'vitest'
import { statusAt, type UpdateStep } from '#contracts/features/updates.ts'
import { startLocalServer } from '#test/local-server.ts'
import { expectToast } from '#test/toasts.ts'
import { pushToPage } from '#test/window-page.ts'

const server = await startLocalServer()
const buildInfo = {
  version: '1.0.0',
  commitHash: 'a'.repeat(40),
  buildTimestamp: '2024-01-31T15:30:12.000Z',
  buildId: '',
}
const at = (step: UpdateStep, changes = {}) => ({
  ...statusAt(step),
  updateVersion: '1.2.0',
  currentVersion: '1.0.0',
  buildInfo,
  ...changes,
})

test('an update is offered, put off, taken, held back and fails, and the dashboard stays usable', async () => {
  const downloadAndApplyUpdate = vi.fn(async () => at('downloading', { downloadPercent: 40 }))
  const page = await server.openWindow('dashboard', {
    getAppVersion: async () => '1.0.0',
    getBuildInfo: async () => buildInfo,
    updateRendererReady: async () => at('available'),
    checkForUpdates: async () => at('available'),
    downloadAndApplyUpdate,
  })
  const shell = page.locator('.update-shell')
  const word = () => page.locator('.update-word').textContent()
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click()
  const push = (step: UpdateStep, changes = {}) => pushToPage(page, 'onUpdateStatus', at(step, changes))

  await press('Later')
  expect(await page.locator('.sidebar').getByText('1.0.0 Beta').getAttribute('title')).toBe(
    'Build aaaaaaaaaaaa · 2024-01-31 15:30 UTC',
  )
  await push('available')
  expect(await shell.count()).toBe(0)
  await push('available', { updateVersion: '1.2.1' })
  await press('Later')
  await press('Check updates')
  await press('Update')
  await expect.poll(word).toBe('Downloading 40%')
  await page.keyboard.press('Escape')
  expect(await shell.isVisible()).toBe(true)
  expect(await shell.getByRole('button').count()).toBe(0)
  expect(await page.getByTitle('Check for updates').isDisabled()).toBe(true)

  await push('heldBack')
  await shell.getByText('Save your settings, then retry the update.').waitFor()
  await press('Update')
  await expect.poll(word).toBe('Downloading 40%')
  expect(downloadAndApplyUpdate).toHaveBeenCalledTimes(2)
  await push('installing')
  await shell.getByText('Zintra will relaunch automatically.').waitFor()
  await push('installFailed')
  await expectToast(page, 'Update install failed.')
  expect(await shell.count()).toBe(0)
  await push('notPackaged')
  await expect.poll(word).toBe('Runs from source')
})
