import { chmodSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { app, shell } from './index.ts'

// The program is given a second to answer, which a busy machine may need to start it.
vi.mock('node:timers/promises', () => ({ setTimeout: () => new Promise(() => {}) }))

test.runIf(process.platform === 'linux')("a link goes to the system's own program", async () => {
  const folder = join(process.env.ZINTRA_USER_DATA_ROOT!, 'programs')
  const opened = join(folder, 'opened')
  mkdirSync(folder)
  writeFileSync(
    join(folder, 'xdg-open'),
    `#!/bin/sh\nprintf %s "$*" > ${opened}\ncase "$1" in *nobody*) exit 3; esac\n`,
  )
  chmodSync(join(folder, 'xdg-open'), 0o755)
  process.env.PATH = folder + delimiter + process.env.PATH

  const link = 'https://example.org/?a=1&b=$(touch%20x) c'
  await shell.openExternal(link)
  expect(readFileSync(opened, 'utf8')).toBe(link)
  await expect(shell.openExternal('https://nobody.example')).rejects.toThrow('no program that opens links')
})

test('downloads go to a folder that is there', () => {
  const home = join(process.env.ZINTRA_USER_DATA_ROOT!, 'home')
  mkdirSync(home)
  for (const name of ['HOME', 'USERPROFILE']) vi.stubEnv(name, home)
  expect(app.getPath('downloads')).toBe(home)
  mkdirSync(join(home, 'Downloads'))
  expect(app.getPath('downloads')).toBe(join(home, 'Downloads'))
})
