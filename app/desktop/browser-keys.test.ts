import { once } from 'node:events'
import { writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { app, BrowserWindow } from './index.ts'

const [ALT, CONTROL, SHIFT] = [1, 2, 8]

/** Tells the window what its own handlers heard, and whether the browser will act on it. */
const CONTENT = `<input><p>Text</p><script>
  addEventListener('keydown', event => top.postMessage([event.key, !event.defaultPrevented], '*'))
  addEventListener('message', ({ data }) => {
    if (data === 'focus') {
      document.querySelector('input').focus()
      const hasMenu = tag => document.querySelector(tag).dispatchEvent(new Event('contextmenu', { cancelable: true }))
      top.postMessage({ field: hasMenu('input'), text: hasMenu('p') }, '*')
    } else window.heard = data
  })
</script>`

const server = createServer((_request, response) =>
  response.setHeader('content-type', 'text/html').end(CONTENT),
)
const page = join(process.env.ZINTRA_USER_DATA_ROOT!, 'page.html')
let win: BrowserWindow

const run = (script: string) => win.webContents.executeJavaScript(script)

beforeAll(async () => {
  app.on('window-all-closed', () => {})
  await once(server.listen(0, '127.0.0.1'), 'listening')
  const { port } = server.address() as AddressInfo
  writeFileSync(page, `${CONTENT}<iframe src="http://127.0.0.1:${port}/"></iframe>`)
  win = new BrowserWindow()
  await win.loadFile(page)
})

afterAll(() => {
  win.destroy()
  server.close()
})

describe.each([
  ['a page', 'window'],
  ['a frame from another site', 'frames[0]'],
])('in %s', (_name, target) => {
  async function focus(): Promise<void> {
    await run(`heard = null; ${target}.focus(); ${target}.postMessage('focus', '*')`)
    await expect.poll(() => run('heard')).toHaveProperty('field')
  }

  test('only text fields have a menu', async () => {
    await focus()
    expect(await run('heard')).toEqual({ field: true, text: false })
  })

  test.each([
    ['s', CONTROL, 83, false],
    ['з', CONTROL, 80, false],
    ['C', CONTROL | SHIFT, 67, false],
    ['+', CONTROL, 187, false],
    ['F5', 0, 116, false],
    ['ArrowLeft', ALT, 37, false],
    ['s', 0, 83, true],
    ['я', CONTROL, 90, true],
    ['ArrowLeft', CONTROL | SHIFT, 37, true],
    ['@', CONTROL | ALT, 81, true],
  ])(
    '%s with modifiers %i (key %i) is heard, and does what it usually does: %s',
    async (key, modifiers, code, acts) => {
      await focus()
      const press = { type: 'rawKeyDown', key, modifiers, windowsVirtualKeyCode: code }
      await win.webContents.debugger.sendCommand('Input.dispatchKeyEvent', press)
      await expect.poll(() => run('heard')).toEqual([key, acts])
    },
  )
})
