import { dirname } from 'node:path'
import { expect, test } from 'vitest'
import { isInstalledBuild, type RunningBuild } from './installed-build.ts'

const source: RunningBuild = {
  isPackaged: true,
  platform: 'win32',
  program: 'C:\\dev\\VuzoVovaz.exe',
  appFolder: dirname(dirname(import.meta.dirname)),
}

test.each([
  ['a source tree under our own program', {}, false],
  ['the same on another system', { platform: 'linux', program: '/opt/vuzovovaz.exe' }, true],
  ['an installation', { program: 'C:\\Programs\\Zintra\\Zintra.exe' }, true],
  ['our program beside an installed archive', { appFolder: 'C:\\Zintra\\resources\\app.asar\\app' }, true],
  ['a plain run from source', { isPackaged: false, platform: 'linux', program: 'node' }, false],
] as const)('%s', (_name, build, installed) => {
  expect(isInstalledBuild({ ...source, ...build })).toBe(installed)
})
