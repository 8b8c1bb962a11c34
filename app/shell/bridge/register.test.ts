import { copyFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { DIST_DIR, SHELL_PAGES_DIR } from '#core/paths.ts'
import { app, BrowserWindow } from '#desktop/index.ts'
import { type BridgeHandlers, registerBridge } from './register.ts'

const preload = join(DIST_DIR, 'preload', 'preload.js')
const page = join(SHELL_PAGES_DIR, 'onboarding.html')

const closedBy: (BrowserWindow | undefined)[] = []
const handlers: Partial<BridgeHandlers> = {
  setConsent: async (_caller, consent) => ({ ok: consent.accepted18Plus }),
  saveGiftArt: () => Promise.reject(new Error('Gift not found.')),
  windowClose: caller => closedBy.push(caller),
}

beforeAll(() => {
  app.on('window-all-closed', () => {})
  registerBridge(handlers as BridgeHandlers)
})

afterAll(() => {
  for (const win of BrowserWindow.getAllWindows()) win.destroy()
})

async function open(file: string): Promise<BrowserWindow> {
  const win = new BrowserWindow({ show: false, webPreferences: { preload } })
  await win.loadFile(file)
  return win
}

const run = (win: BrowserWindow, script: string) => win.webContents.executeJavaScript(script)

test('a page of ours gets its answer, and a failure as the sentence that was thrown', async () => {
  const win = await open(page)
  expect(await run(win, 'desktopApi.setConsent({ acceptedVersion: "1", accepted18Plus: true })')).toEqual({
    ok: true,
  })
  expect(await run(win, 'desktopApi.saveGiftArt("5655").catch(error => error.message)')).toBe(
    'Gift not found.',
  )
})

test('a handler knows the window that speaks', async () => {
  const [first, second] = [await open(page), await open(page)]
  await run(second, 'desktopApi.windowClose()')
  await run(first, 'desktopApi.windowClose()')
  await vi.waitFor(() => expect(closedBy).toEqual([second, first]))
})

test('a page from elsewhere in one of our windows gets nothing', async () => {
  const copy = join(process.env.ZINTRA_USER_DATA_ROOT!, 'onboarding.html')
  copyFileSync(page, copy)
  const win = await open(copy)
  await run(win, 'desktopApi.windowClose()')
  const answer = await run(
    win,
    'desktopApi.setConsent({ accepted18Plus: true }).catch(error => error.message)',
  )
  expect(answer).toBe('Only pages of Zintra may ask this.')
  expect(closedBy).not.toContain(win)
})
