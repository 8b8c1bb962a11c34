import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, expect, it } from 'vitest'
import { createTransportMemory } from './transport-memory.ts'

const DAY_MS = 86_400_000
const START = 1_800_000_000_000
/** The start of the SHA-256 digest of "123". */
const KEY = 'a665a45920422f9d'

let root: string
let time: number
const path = () => join(root, 'tiktok-transport.json')
const restart = () => createTransportMemory({ root, wallNow: () => time })
const fileOf = (entries: object, version = 1) => JSON.stringify({ version, entries })

beforeEach(() => {
  root = mkdtempSync(join(process.env.ZINTRA_USER_DATA_ROOT!, 'memory-'))
  time = START
})

it('remembers an account over a restart, by a hash, until it is told to forget', () => {
  expect(restart().rememberRelay(' 123 ')).toBe(true)
  expect(readFileSync(path(), 'utf8')).toBe(fileOf({ [KEY]: { transport: 'managed', at: START } }))
  expect(restart().prefersRelay(123)).toBe(true)
  expect(restart().forget('123')).toBe(true)
  expect(restart().prefersRelay('123')).toBe(false)
})

it('lets an account go 14 days after it was first remembered', () => {
  const memory = restart()
  memory.rememberRelay('123')
  time += 13 * DAY_MS
  expect(memory.rememberRelay('123')).toBe(false)
  time += DAY_MS
  expect(memory.prefersRelay('123')).toBe(true)
  time += 1
  expect(memory.prefersRelay('123')).toBe(false)
  expect(readFileSync(path(), 'utf8')).toBe(fileOf({}))
})

it('drops the first of nine accounts', () => {
  const memory = restart()
  const accounts = [1, 2, 3, 4, 5, 6, 7, 8, 9]
  for (const account of accounts) memory.rememberRelay(account)
  expect(accounts.filter(restart().prefersRelay)).toEqual(accounts.slice(1))
})

const entry = { transport: 'managed', at: START }
it.each([
  ['a cut file', fileOf({ [KEY]: entry }).slice(0, -5)],
  ['another version', fileOf({ [KEY]: entry }, 2)],
  ['a large file', fileOf({ [KEY]: entry }) + ' '.repeat(4096)],
  ['another transport', fileOf({ [KEY]: { ...entry, transport: 'page' } })],
  ['a time over a minute ahead', fileOf({ [KEY]: { ...entry, at: START + 60_001 } })],
])('takes nothing from %s, and writes it anew', (_name, text) => {
  writeFileSync(path(), text)
  expect(restart().prefersRelay('123')).toBe(false)
  restart().rememberRelay('123')
  expect(restart().prefersRelay('123')).toBe(true)
})

it('works without a file, and knows no account without an id', () => {
  const memory = createTransportMemory({ root: 'relative', wallNow: () => time })
  expect([Number.NaN, {}, '  ', undefined, 'abc'].filter(memory.rememberRelay)).toEqual(['abc'])
  expect(memory.prefersRelay('abc')).toBe(true)
  expect(createTransportMemory({ root: 'relative', wallNow: () => time }).prefersRelay('abc')).toBe(false)
})
