import {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  statSync,
  writeFileSync,
} from 'node:fs'
import { basename, dirname, join } from 'node:path'
import { beforeEach, expect, test } from 'vitest'
import { createCatalog } from '../catalog/catalog.ts'
import { openDatabase } from './database.ts'
import { TABLES } from './tables.ts'

const PAGE_BYTES = 4096

let path: string

beforeEach(() => {
  path = join(mkdtempSync(join(process.env.ZINTRA_USER_DATA_ROOT!, 'database-')), 'zintra.sqlite')
  const { db } = openDatabase(path)
  createCatalog({ db })
  db.close()
})

test.each<[string, (bytes: Buffer) => Buffer]>([
  ['is no database', bytes => bytes.fill('x')],
  ['is cut short', bytes => bytes.subarray(0, PAGE_BYTES * 2)],
  ['has a ruined table', bytes => bytes.fill('x', PAGE_BYTES, PAGE_BYTES * 2)],
])('a file that %s is put aside with its journal, and a new one works', (_, damage) => {
  const damaged = damage(readFileSync(path))
  writeFileSync(path, damaged)
  writeFileSync(`${path}-wal`, 'the last designs')

  const { db, damagedCopy } = openDatabase(path)
  expect(createCatalog({ db }).catalogMeta().total).toBe(5)
  expect(readFileSync(damagedCopy!).equals(damaged)).toBe(true)
  expect(readFileSync(`${damagedCopy}-wal`, 'utf8')).toBe('the last designs')
  db.close()
})

test('a sound file stays, also while another program has locked it', () => {
  const { db, damagedCopy } = openDatabase(path)
  expect(damagedCopy).toBeNull()
  db.exec('PRAGMA locking_mode = EXCLUSIVE; BEGIN EXCLUSIVE')
  expect(() => openDatabase(path)).toThrow('locked')
  db.close()
})

test('after a live gift, other writes wait for the disk again', () => {
  const { db } = openDatabase(path)
  createCatalog({ db }).upsertGift({ giftId: '5655' }, { seen: true })
  expect(db.prepare('PRAGMA synchronous').get()).toEqual({ synchronous: 2 })
  db.close()
})

const addTables = (count: number) =>
  Array.from({ length: count }, (_, index) => `CREATE TABLE made_up_${index} (coins INTEGER)`)
const upgrade = (count: number) => openDatabase(path, [...TABLES, ...addTables(count)]).db.close()
const filesBeside = () => readdirSync(dirname(path)).filter(name => name !== basename(path))

test('whoever goes back after an upgrade is led to a copy with all designs', () => {
  const { db } = openDatabase(path)
  db.exec(`INSERT INTO creator_screens VALUES ('1', 'Alerts', 'alerts', 0, 0)`)
  // What a crash has left in the journal alone.
  const journal = readFileSync(`${path}-wal`)
  const file = readFileSync(path)
  db.close()
  writeFileSync(path, file)
  writeFileSync(`${path}-wal`, journal)
  expect(filesBeside()).toEqual([`${basename(path)}-wal`])

  upgrade(2)
  const copy = `${path}.tables-${TABLES.length}`
  expect(() => openDatabase(path)).toThrow(expect.objectContaining({ code: 'ERR_NEWER_DATABASE', copy }))
  if (process.platform !== 'win32') expect(statSync(copy).mode & 0o777).toBe(0o600)

  renameSync(path, `${path}.newer`)
  renameSync(copy, path)
  const { db: older } = openDatabase(path)
  expect(older.prepare('SELECT name FROM creator_screens').all()).toEqual([{ name: 'Alerts' }])
  older.close()
})

test('of the copies only the latest stay, and one that fails keeps nobody from starting', () => {
  // No file can take its place.
  mkdirSync(join(`${path}.tables-${TABLES.length}`, 'full'), { recursive: true })
  upgrade(1)
  renameSync(`${path}.tables-${TABLES.length}`, join(dirname(path), 'obstacle'))
  for (let count = 2; count < 7; count++) upgrade(count)
  const latest = [3, 4, 5].map(count => `${basename(path)}.tables-${TABLES.length + count}`)
  expect(filesBeside()).toEqual(['obstacle', ...latest])
})
