import { execFile, spawn } from 'node:child_process'
import { once } from 'node:events'
import { createRequire } from 'node:module'
import { promisify } from 'node:util'
import { expect, onTestFinished, test, vi } from 'vitest'
import { call } from '../../../test/http-call.ts'
import { createDataRoot, findFreePort, startProgram, stop } from '../../../test/programs.ts'
import { LEGAL } from '../../contracts/legal-copy.ts'

const KEYCODE = { j: 44, k: 45 }
const CTRL_ALT = 12

const xdotool = (command: string) => promisify(execFile)('xdotool', command.split(' '))

async function startScreen(): Promise<void> {
  const screen = spawn('Xvfb', ['-displayfd', '1', '-noreset'], { stdio: ['ignore', 'pipe', 'ignore'] })
  onTestFinished(() => void screen.kill())
  const [number] = await once(screen.stdout, 'data')
  vi.stubEnv('DISPLAY', `:${Number(number)}`)
}

/** Another program on the same screen. */
async function startGame() {
  const x11 = createRequire(import.meta.url)('x11')
  const { client, screen } = await promisify(x11.createClient)()
  onTestFinished(() => client.terminate())
  const { root } = screen[0]
  const heard: number[] = []
  client.on('event', (event: { keycode: number }) => heard.push(event.keycode))
  return {
    heard,
    takeFocus(): Promise<void> {
      const window = client.AllocID()
      client.CreateWindow(window, root, 0, 0, 200, 200, 0, 0, 0, 0, { eventMask: x11.eventMask.KeyPress })
      client.MapWindow(window)
      client.SetInputFocus(window, 1)
      return client.sync()
    },
    /** With Ctrl and Alt. Answers whether the key was free. */
    grab: (keycode: number) =>
      new Promise(resolve =>
        client.GrabKey(root, 0, CTRL_ALT, keycode, 1, 1, (error: unknown) => {
          resolve(!error)
          return true
        }),
      ),
  }
}

test.runIf(process.platform === 'linux')('real keys count while a game has the focus', async () => {
  await startScreen()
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

  // The press, the first repeat, and the taking back of that repeat.
  await xdotool('keydown ctrl+alt+k sleep 3 keyup ctrl+alt+k')
  await expect.poll(count).toMatchObject({ value: 1, seq: 3 })

  await xdotool('key Num_Lock Caps_Lock')
  for (let value = 2; value <= 6; value++) {
    await xdotool('sleep 0.15 key ctrl+alt+45')
    await expect.poll(count).toMatchObject({ value })
  }
  expect(game.heard.length).toBeGreaterThan(0)
  expect(game.heard).not.toContain(KEYCODE.k)

  await xdotool('key ctrl+90')
  await expect.poll(count).toMatchObject({ value: 0 })

  await xdotool('key 192')
  await expect.poll(async () => (await call(port, '/timer-status')).body.running).toBe(true)

  expect(await game.grab(KEYCODE.k)).toBe(false)
  await call(port, '/settings', { body: { counterOverlay: { keyUp: 'F13' } } })
  expect(await game.grab(KEYCODE.k)).toBe(true)
  await xdotool('key 191')
  await expect.poll(count).toMatchObject({ value: 1 })
})
