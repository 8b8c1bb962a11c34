import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { createUser, startDesktop } from '#test/desktop.ts'
import { wav } from '#test/features/wav.ts'
import { call } from '#test/http-call.ts'
import { stop } from '#test/programs.ts'
import { startGame, startScreen, xdotool } from '#test/screen.ts'

const KEYCODE = { j: 44, k: 45 }

test.runIf(process.platform === 'linux')(
  'a real key plays its pad from inside a game, once no other feature has it',
  async () => {
    await startScreen()
    const game = await startGame()
    await game.grab(KEYCODE.j)
    const { port, dataRoot } = await createUser({ counterOverlay: { keyUp: 'Ctrl+Alt+K' } })
    const application = await startDesktop(dataRoot)
    onTestFinished(() => stop(application.child))
    const page = await application.shown('dashboard')

    const uploaded = await fetch(`http://127.0.0.1:${port}/sounds/upload?filename=Horn.wav`, {
      method: 'POST',
      body: new Uint8Array(wav(300)),
    })
    const soundId = JSON.parse(await uploaded.text()).sound.id
    const pads = ['Ctrl+Alt+K', 'Ctrl+Alt+J'].map(shortcut => ({ soundId, shortcut }))
    await call(port, '/settings', { body: { soundboard: { pads } } })
    await page.getByRole('button', { name: 'Stream Tools' }).click()
    await page.getByRole('tab', { name: 'Soundboard' }).click()
    await page.locator('#soundboard-pad-1').getByTitle('Another app already uses this shortcut').waitFor()
    await page.getByRole('button', { name: 'Edit pad 1', exact: true }).click()
    await page.getByText('Another Zintra feature already uses this shortcut').waitFor()
    await call(port, '/settings', { body: { counterOverlay: { keyUp: '' } } })
    await page.getByText('Ready — works in any app').waitFor()

    const pushes = await page.evaluateHandle(() => {
      const indexes: number[] = []
      window.desktopApi!.onSoundboardTrigger(index => indexes.push(index))
      return indexes
    })
    const status = () => page.locator('.now-playing').textContent()
    await game.takeFocus()
    // The rest after it outlasts a press that would still wait to be confirmed.
    await xdotool('keydown ctrl+alt+k sleep 3 keyup ctrl+alt+k sleep 1.2')
    await expect.poll(status).toBe('Playing · Horn')
    expect(await pushes.jsonValue()).toEqual([0])
    await xdotool('key ctrl+alt+k')
    await expect.poll(status).toBe('Idle')
    expect(game.heard.length).toBeGreaterThan(0)
    expect(game.heard).not.toContain(KEYCODE.k)

    // In one go, so that the pause before the save has no chance to end.
    await page.getByLabel('Pad 1 volume').evaluate((slider: HTMLInputElement) => {
      slider.value = '33'
      slider.dispatchEvent(new Event('input', { bubbles: true }))
      window.desktopApi!.windowClose()
    })
    expect(await application.ended()).toBe(0)
    const stored = JSON.parse(readFileSync(join(dataRoot, 'config', 'settings.json'), 'utf8'))
    expect(stored.soundboard.pads[0].volume).toBe(33)
  },
)
