import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, expect, test } from 'vitest'
import { createCatalog } from '../catalog/catalog.ts'
import { openDatabase } from './database.ts'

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
