import { spawnSync } from 'node:child_process'
import { mkdirSync, writeFileSync } from 'node:fs'
import { basename, dirname } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { PID_PATH } from '#server/overlay-host/instance.ts'
import { stopOverlayHostForUpdate } from './stop-overlay-host.ts'

vi.mock('node:child_process', () => ({ spawnSync: vi.fn() }))

function stopWith(pidFile: string, platform: NodeJS.Platform) {
  mkdirSync(dirname(PID_PATH), { recursive: true })
  writeFileSync(PID_PATH, pidFile)
  const system = vi.spyOn(process, 'platform', 'get').mockReturnValue(platform)
  onTestFinished(() => system.mockRestore())
  const run = vi.mocked(spawnSync).mockClear()
  stopOverlayHostForUpdate()
  return run.mock.calls.map(([command, args]) => [command, args].flat().join(' '))
}

test('the overlay host is stopped only if its number still belongs to our program', () => {
  expect(stopWith(`${process.pid + 1}\n`, 'win32')).toEqual([
    `taskkill /F /T /FI PID eq ${process.pid + 1} /FI IMAGENAME eq ${basename(process.execPath)}`,
  ])
})

test.each([
  ['our own number', String(process.pid), 'win32'],
  ['a number that is none', '0', 'win32'],
  ['more than a number', '12 /IM *', 'win32'],
  ['a system that replaces running programs', '12', 'linux'],
] as const)('nothing is stopped for %s', (_name, pidFile, platform) => {
  expect(stopWith(pidFile, platform)).toEqual([])
})
