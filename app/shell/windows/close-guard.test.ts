import { EventEmitter, once } from 'node:events'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { attachDashboardCloseGuard } from './close-guard.ts'

const RETRY = 0
const KEEP_OPEN = 1
const DISCARD_AND_CLOSE = 2

/** A window and an application as the guard meets them; the page's answer to a flush is up to the test. */
function openWindow(flush: () => unknown) {
  const page = Object.assign(new EventEmitter(), {
    isCrashed: vi.fn(() => false),
    resumed: 0,
    async executeJavaScript(script: string) {
      if (script.includes('flush')) return flush()
      page.resumed++
    },
  })
  const win = Object.assign(new EventEmitter(), {
    webContents: page,
    destroyed: false,
    isDestroyed: () => win.destroyed,
    close() {
      if (!isHeld(win, 'close')) win.destroy()
    },
    destroy() {
      win.destroyed = true
      win.emit('closed')
    },
  })
  const app = Object.assign(new EventEmitter(), {
    quit() {
      if (!isHeld(app, 'before-quit')) app.emit('quit')
    },
  })
  const dialog = { showMessageBox: vi.fn(async () => ({ response: KEEP_OPEN })) }
  const guard = attachDashboardCloseGuard(win as never, { app, dialog } as never)
  return { win, page, app, dialog, guard }
}

function isHeld(emitter: EventEmitter, event: string): boolean {
  let held = false
  emitter.emit(event, {
    preventDefault() {
      held = true
    },
  })
  return held
}

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('a saved page closes without a question, once', async () => {
  const flush = vi.fn(() => true)
  const { win, dialog } = openWindow(flush)
  win.close()
  expect(win.destroyed).toBe(false)
  await once(win, 'closed')
  expect(flush).toHaveBeenCalledTimes(1)
  expect(dialog.showMessageBox).not.toHaveBeenCalled()
})

test.each([
  ['it says no', () => Promise.reject(new Error('Settings save failed'))],
  ['its answer is not exactly true', () => 'true'],
  ['it takes too long', () => new Promise(() => {})],
])('what is not saved keeps the window open: %s', async (_name, flush) => {
  const { win, page, guard, dialog, app } = openWindow(flush)
  const install = vi.fn()
  const closed = guard.run(install)
  await vi.advanceTimersByTimeAsync(15_000)
  expect(await closed).toBe(false)
  expect(dialog.showMessageBox).toHaveBeenCalledTimes(1)
  expect(page.resumed).toBe(1)
  expect(win.destroyed).toBe(false)

  // A quit starts over, and leaves out what was to be done then.
  dialog.showMessageBox.mockResolvedValue({ response: DISCARD_AND_CLOSE })
  expect(isHeld(app, 'before-quit')).toBe(true)
  const ended = guard.run()
  await vi.advanceTimersByTimeAsync(15_000)
  expect(await ended).toBe(true)
  expect(install).not.toHaveBeenCalled()
})

test('a window that dies while it saves holds up no quit', async () => {
  const { app, win } = openWindow(() => new Promise(() => {}))
  const quit = once(app, 'quit')
  app.quit()
  win.destroy()
  await quit
})

test('what is refused for good can be given up', async () => {
  const { dialog, win, guard } = openWindow(() => Promise.reject(new Error('Settings save failed')))
  dialog.showMessageBox.mockResolvedValue({ response: DISCARD_AND_CLOSE })
  expect(await guard.run()).toBe(true)
  expect(win.destroyed).toBe(true)
})

test('a quit that comes while the streamer is asked turns the ending into a quit', async () => {
  let works = false
  const { win, app, dialog } = openWindow(() => works)
  dialog.showMessageBox.mockImplementationOnce(async () => {
    app.quit()
    works = true
    return { response: RETRY }
  })
  win.close()
  await once(app, 'quit')
  expect(dialog.showMessageBox).toHaveBeenCalledTimes(1)
})

test('an action takes the place of closing, also when a close is already waiting', async () => {
  const { win, guard } = openWindow(() => true)
  const install = vi.fn()
  win.close()
  expect(await guard.run(install)).toBe(true)
  expect(install).toHaveBeenCalledTimes(1)
  expect(win.destroyed).toBe(false)
})

test('an action that fails leaves everything as it was', async () => {
  const { win, page, guard, app } = openWindow(() => true)
  const failing = guard.run(() => Promise.reject(new Error('No installer')))
  await expect(failing).rejects.toThrow('No installer')
  expect(page.resumed).toBe(1)
  expect(win.destroyed).toBe(false)
  expect(isHeld(app, 'before-quit')).toBe(true)
})

test('a page that has crashed, before or while it saves, has nothing left to save', async () => {
  const crashed = openWindow(() => new Promise(() => {}))
  crashed.page.isCrashed.mockReturnValue(true)
  expect(await crashed.guard.run()).toBe(true)

  const crashing = openWindow(() => new Promise(() => {}))
  const closed = crashing.guard.run()
  crashing.page.emit('render-process-gone')
  expect(await closed).toBe(true)
  expect(crashing.win.destroyed).toBe(true)
  expect(isHeld(crashing.app, 'before-quit')).toBe(false)
})
