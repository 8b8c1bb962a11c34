import type { ChildProcess } from 'node:child_process'
import { setTimeout as sleep } from 'node:timers/promises'
import { expect, onTestFinished, test, vi } from 'vitest'
import { LEGAL } from '#contracts/legal-copy.ts'
import { globalShortcut } from '#desktop/chromium/global-shortcut/index.ts'
import { call } from '#test/http-call.ts'
import { createDataRoot, findFreePort, startProgram, stop } from '#test/programs.ts'
import { startGame, startScreen, xdotool } from '#test/screen.ts'

const KEYCODE = { j: 44, k: 45 }

/** As a game that takes every core does. */
async function stall(program: ChildProcess): Promise<void> {
  program.kill('SIGSTOP')
  await sleep(300)
  program.kill('SIGCONT')
  await sleep(300)
}

test.runIf(process.platform === 'linux')('real keys count while a game has the focus', async () => {
  const screen = await startScreen()
  const game = await startGame()
  expect(await game.grab(KEYCODE.j)).toBe(true)

  const port = await findFreePort()
  const dataRoot = createDataRoot({
    port,
    eventApi: { enabled: false },
    overlayHost: { enabled: false },
    consent: { acceptedVersion: LEGAL.version, accepted18Plus: true, acceptedAt: null },
    counterOverlay: { keyUp: 'Ctrl+Alt+K', keyDown: 'Ctrl+Alt+J', keyReset: 'Ctrl+num0' },
    timerOverlay: { shortcuts: { startPause: 'F14' } },
  })
  const { child } = startProgram('app/shell/main.ts', dataRoot)
  onTestFinished(() => stop(child))
  const status = async () =>
    Object.values((await call(port, '/counter/shortcuts')).body.shortcuts).slice(0, 3)
  const count = async () => (await call(port, '/counter-state')).body
  await expect.poll(status).toEqual(['ready', 'taken', 'ready'])
  await game.takeFocus()

  await xdotool('keydown ctrl+alt+k sleep 1.2')
  for (const program of [child, screen, child]) await stall(program)
  await xdotool('keyup ctrl+alt+k')
  await expect.poll(count).toMatchObject({ value: 1, seq: 1 })

  await xdotool('key Num_Lock Caps_Lock')
  child.kill('SIGSTOP')
  for (let tap = 0; tap < 5; tap++) await xdotool('sleep 0.15 key ctrl+alt+45')
  child.kill('SIGCONT')
  await expect.poll(count).toMatchObject({ value: 6, seq: 6 })
  expect(game.heard.length).toBeGreaterThan(0)
  expect(game.heard).not.toContain(KEYCODE.k)

  await xdotool('key ctrl+90')
  await expect.poll(count).toMatchObject({ value: 0 })

  const isRunning = async () => (await call(port, '/timer-status')).body.running
  await xdotool('keydown 192 sleep 2 keyup 192')
  await expect.poll(isRunning).toBe(true)
  await xdotool('key 192 sleep 0.1 key 192')
  await expect.poll(isRunning).toBe(false)

  expect(await game.grab(KEYCODE.k)).toBe(false)
  await call(port, '/settings', { body: { counterOverlay: { keyUp: 'F13' } } })
  expect(await game.grab(KEYCODE.k)).toBe(true)
  await xdotool('key 191')
  await expect.poll(count).toMatchObject({ value: 1 })
})

test.runIf(process.platform === 'linux')(
  'the system is asked for any key, also one that nobody may choose',
  async () => {
    await startScreen()
    const press = vi.fn()
    // It gives up while its worker still starts.
    await expect.poll(() => globalShortcut.register('Shift+F5', press)).toBe(true)
    await xdotool('key shift+F5')
    await expect.poll(() => press.mock.calls.length).toBe(1)
  },
)
