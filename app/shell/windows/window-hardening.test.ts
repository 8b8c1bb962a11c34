import { EventEmitter } from 'node:events'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { app, type BrowserWindow } from '#desktop/index.ts'
import { hardenWindow } from './window-hardening.ts'

const { platform } = process
const runAs = (isPackaged: boolean, on = 'linux') => {
  Object.assign(app, { isPackaged })
  Object.defineProperty(process, 'platform', { value: on })
}

let page: EventEmitter
beforeEach(() => {
  page = new EventEmitter()
})
afterEach(() => runAs(false, platform))

function harden(): void {
  hardenWindow({ webContents: page, isDestroyed: () => false } as unknown as BrowserWindow)
}

function isStopped(name: string, details: object = {}): boolean {
  let stopped = false
  const preventDefault = () => {
    stopped = true
  }
  page.emit(name, { preventDefault, ...details }, details)
  return stopped
}

const ctrlShift = { control: true, shift: true }
const commandShift = { meta: true, shift: true }

test.each([
  ['linux', { key: 'F12' }, true],
  ['win32', { key: 'i', ...ctrlShift }, true],
  ['win32', { key: 'C', ...ctrlShift }, true],
  ['win32', { key: 'I', ...ctrlShift, type: 'keyUp' }, false],
  ['win32', { key: 'i', control: true }, false],
  ['win32', { key: 'K', ...ctrlShift }, false],
  ['win32', { key: 'F5' }, false],
  ['darwin', { key: 'J', ...commandShift }, true],
  ['darwin', { key: 'J', ...ctrlShift }, false],
])('in an installed application on %s, %o is stopped: %s', (on, input, stopped) => {
  runAs(true, on)
  harden()
  expect(isStopped('before-input-event', { type: 'keyDown', ...input })).toBe(stopped)
})

test('an installed application shows no context menu and no page source', () => {
  runAs(true)
  harden()
  expect(isStopped('context-menu')).toBe(true)
  expect(isStopped('will-navigate', { url: 'VIEW-SOURCE:file:///page.html' })).toBe(true)
  expect(isStopped('will-navigate', { url: 'file:///page.html' })).toBe(false)
})

test('a run from source keeps its tools', () => {
  harden()
  expect(page.eventNames()).toEqual([])
})
