import { expect, test } from 'vitest'
import { normalizeSoundLibrary } from '#contracts/settings/sound-library.ts'
import { normalizeSoundboard } from '#contracts/settings/soundboard.ts'
import { createShortcutFacility } from '#test/features/shortcut-facility.ts'
import { createManualClock } from '#test/manual-clock.ts'
import { shareKeys } from './registrations.ts'
import { createSoundboardShortcuts } from './soundboard-shortcuts.ts'

const pad = (shortcut: string | null, soundId = 's') => ({ soundId, shortcut })

function setUp(pads: unknown[]) {
  const settings = {
    soundLibrary: normalizeSoundLibrary([{ id: 's', name: 's', source: 'upload', localPath: 's' }]),
    soundboard: normalizeSoundboard({ pads }),
  }
  const system = createShortcutFacility()
  const { clock, advance } = createManualClock()
  const pushed: number[] = []
  const board = createSoundboardShortcuts({
    getSettings: () => settings,
    pushPad: index => pushed.push(index),
    clock,
  })
  const keys = shareKeys(system, [board])
  board.turn(true)
  function sync(isPaused: boolean) {
    if (isPaused) keys.release()
    else keys.sync()
    return board.statuses(isPaused)
  }
  return { settings, system, advance, pushed, sync }
}

test('each pad is told how its key fared, and only ready ones are held', () => {
  const { settings, system, sync } = setUp([null, pad(null), pad('F13', 'gone'), pad('F14'), pad('F15')])
  system.register('F15', () => {})
  expect(sync(false)).toEqual(['empty', 'none', 'missing', 'ready', 'taken', ...Array(20).fill('empty')])
  system.unregister('F15')
  expect(sync(true).slice(1, 5)).toEqual(['none', 'missing', 'paused', 'paused'])
  expect(system.held()).toEqual([])
  expect(sync(false).slice(3, 5)).toEqual(['ready', 'ready'])
  settings.soundboard.shortcutsEnabled = false
  expect(sync(true).slice(3, 5)).toEqual(['off', 'off'])
  expect(system.held()).toEqual([])
})

test('a key that moves to another pad plays that one, and not a press that still waited', () => {
  const { settings, system, advance, pushed, sync } = setUp([pad('F13')])
  sync(false)
  system.press('F13')
  advance(600)
  system.press('F13')
  settings.soundboard = normalizeSoundboard({ pads: [null, pad('F13')] })
  sync(false)
  advance(2000)
  system.press('F13')
  expect(pushed).toEqual([0, 1])
})
