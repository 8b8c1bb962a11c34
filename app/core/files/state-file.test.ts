import { mkdirSync, mkdtempSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { beforeEach, expect, test } from 'vitest'
import { createStateFile } from './state-file.ts'

let path: string

beforeEach(() => {
  path = join(mkdtempSync(join(process.env.ZINTRA_USER_DATA_ROOT!, 'state-')), 'data', 'counters.json')
})

test('what was written is read at the next start', () => {
  expect(createStateFile(path).read()).toBeUndefined()
  createStateFile(path).write({ wins: 3 })
  expect(createStateFile(path).read()).toEqual({ wins: 3 })
})

test.skipIf(process.platform === 'win32')('only the owner gets at the file and its new folder', () => {
  createStateFile(path).write({})
  expect([path, dirname(path)].map(made => statSync(made).mode & 0o777)).toEqual([0o600, 0o700])
})

test('a damaged file reads as none and is kept', () => {
  mkdirSync(dirname(path))
  writeFileSync(path, '{"wins":')
  expect(createStateFile(path).read()).toBeUndefined()
  const [aside] = readdirSync(dirname(path))
  expect(aside).toMatch(/^counters\.json\.corrupt-/)
  expect(readFileSync(join(dirname(path), aside!), 'utf8')).toBe('{"wins":')
})

test('a file that cannot be read is not taken for missing', () => {
  mkdirSync(path, { recursive: true })
  expect(createStateFile(path).read).toThrow()
})
