import { expect, test } from 'vitest'
import { click, press, startDesk } from '#test/desk.ts'
import { createUser, startDesktop } from '#test/desktop.ts'
import { call } from '#test/http-call.ts'

test.runIf(process.platform === 'linux')(
  'a hotkey that is held reaches the field that waits for one, and then counts again',
  async () => {
    await startDesk()
    const hotkey = 'Ctrl+Alt+K'
    const { port, dataRoot } = await createUser({
      counterOverlay: { keyUp: hotkey },
      winLossOverlay: { keyWin: hotkey },
    })
    const desktop = await startDesktop(dataRoot)
    const dashboard = await desktop.shown('dashboard')
    const status = async () => (await call(port, '/counter/shortcuts')).body.shortcuts['counterOverlay.keyUp']
    await expect.poll(status).toBe('ready')

    await dashboard.evaluate(() => window.desktopApi!.openCustomize('win-loss'))
    const customize = await desktop.shown('customize-creator')
    const field = customize.getByRole('textbox', { name: 'Win key' })
    await click(field)
    await expect.poll(() => press('BackSpace').then(() => field.inputValue())).toBe('')
    await expect.poll(() => press('ctrl+alt+k').then(() => field.inputValue())).toBe(hotkey)

    const count = async () => (await call(port, '/counter-state')).body.value
    const before = await count()
    // Closed in the middle of it, the window gives the keys back. A question about edits would take the focus first.
    customize.evaluate(() => window.desktopApi!.windowClose()).catch(() => {})
    await customize.waitForEvent('close')
    await expect.poll(() => press('ctrl+alt+k').then(count)).toBeGreaterThan(before)
  },
)
