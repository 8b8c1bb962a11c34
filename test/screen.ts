import { type ChildProcess, execFile, spawn } from 'node:child_process'
import { once } from 'node:events'
import { createRequire } from 'node:module'
import { promisify } from 'node:util'
import { onTestFinished, vi } from 'vitest'

const CTRL_ALT = 12

export const xdotool = (command: string) => promisify(execFile)('xdotool', command.split(' '))

/** An X server for real keys, which programs started from now on will use. */
export async function startScreen(): Promise<ChildProcess> {
  const screen = spawn('Xvfb', ['-displayfd', '1', '-noreset'], { stdio: ['ignore', 'pipe', 'ignore'] })
  const { DISPLAY } = process.env
  onTestFinished(() => {
    screen.kill()
    // The next test would get whichever screen takes that number next, and lose it.
    vi.stubEnv('DISPLAY', DISPLAY)
  })
  const [number] = await once(screen.stdout, 'data')
  vi.stubEnv('DISPLAY', `:${Number(number)}`)
  return screen
}

/** Another program on the same screen. */
export async function startGame() {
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
