import { expect, test, vi } from 'vitest'
import { startLocalServer } from '#test/local-server.ts'

const { battle, settings, openWindow, saveSettings } = await startLocalServer()

test('saves the rules, keeps the overlay switched off, and stores commentary only once it is chosen', async () => {
  await saveSettings({ battleOverlay: { enabled: false }, battle: { cooldown: 1234 } })
  const windowClose = vi.fn()
  const page = await openWindow('customize-battle', { windowClose })
  const save = async (times: number) => {
    await page.getByRole('button', { name: 'Save Changes' }).click()
    await expect.poll(() => windowClose.mock.calls.length).toBe(times)
    return settings.getSettings()
  }

  await page.locator('form.ready').waitFor()
  await page.getByLabel('Join Window').fill('47')
  await page.getByLabel('Who Can Start').selectOption('Mods Only')
  await page.getByLabel('Show Header').uncheck()
  await saveSettings({ battleOverlay: { feedRows: 6 }, battle: { botFill: false } })
  await page.frameLocator('iframe').locator('header[hidden]').waitFor({ state: 'attached' })
  expect(await page.getByLabel('Post Key Moments To Chat').isChecked()).toBe(true)
  const first = await save(1)
  expect(first.battle).toMatchObject({ joinDuration: 47_000, triggerPermission: 'mods', cooldown: 300_000 })
  expect([first.battle.chatCommentary, first.battle.botFill]).toEqual([undefined, false])
  expect(first.battleOverlay).toMatchObject({ enabled: false, showHeader: false, feedRows: 6 })

  await page.getByLabel('Goals scored').uncheck()
  await page.getByLabel('Post Key Moments To Chat').uncheck()
  await page.getByText('Post To Chat When').waitFor({ state: 'detached' })
  expect((await save(2)).battle.chatCommentary).toMatchObject({
    enabled: false,
    goals: false,
    rateLimitMs: 30_000,
  })
})

test("the dashboard's card follows a battle and opens this window", async () => {
  const openCustomize = vi.fn()
  const page = await openWindow('dashboard', { openCustomize })
  battle.startBattle()
  await page.getByRole('button', { name: 'Battles!' }).click()
  await expect.poll(() => page.textContent('#battle-val')).toBe('Joining')
  battle.cancelBattle()
  await expect.poll(() => page.textContent('#battle-val')).toBe('Idle')
  await page.locator('#ov-battle-card').getByRole('button', { name: 'Customize' }).last().click()
  await expect.poll(() => openCustomize.mock.calls).toEqual([['battle']])
})
