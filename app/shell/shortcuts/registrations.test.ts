import { expect, test, vi } from 'vitest'
import { createShortcutFacility } from '#test/features/shortcut-facility.ts'
import { createRegistrations } from './registrations.ts'

function setUp() {
  const facility = createShortcutFacility()
  const registrations = createRegistrations(facility)
  const newRule = () => ({ trigger: vi.fn(), cancel: vi.fn() })
  const rules = { a: newRule(), b: newRule() }
  const sync = (a: string, b: string, enabled = true) =>
    registrations.sync(() => [
      { id: 'a', accelerator: a, enabled, rule: rules.a },
      { id: 'b', accelerator: b, enabled, rule: rules.b },
    ])
  return { facility, registrations, rules, sync }
}

test('each hotkey says how it fared, and a refused one is tried again', () => {
  const { facility, sync } = setUp()
  expect(sync('F13', 'F13')).toEqual({ a: 'ready', b: 'duplicate' })
  expect(sync('F13', '', false)).toEqual({ a: 'off', b: 'none' })
  expect(facility.held()).toEqual([])
  facility.register('F14', () => {})
  expect(sync('F13', 'F14')).toEqual({ a: 'ready', b: 'taken' })
  facility.unregister('F14')
  expect(sync('F13', 'F14')).toEqual({ a: 'ready', b: 'ready' })
})

test('keys change hands within one sync, and only that drops a waiting action', () => {
  const { facility, rules, sync } = setUp()
  sync('F13', 'F14')
  sync('F13', 'F14')
  expect(rules.a.cancel).not.toHaveBeenCalled()
  expect(sync('F14', 'F13')).toEqual({ a: 'ready', b: 'ready' })
  expect(rules.a.cancel).toHaveBeenCalledOnce()
  facility.press('F13')
  expect(rules.b.trigger).toHaveBeenCalledOnce()
})

test('settings that cannot be read leave no key held', () => {
  const { facility, registrations, sync } = setUp()
  sync('F13', 'F14')
  const unreadable = () => {
    throw new Error('out of reach')
  }
  expect(registrations.sync(unreadable)).toEqual({})
  expect(facility.held()).toEqual([])
})
