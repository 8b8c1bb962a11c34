import { copyFileSync, mkdtempSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { beforeEach, describe, expect, test } from 'vitest'
import { openStore } from '../analytics/store/schema.ts'
import { openDatabase } from './database.ts'
import { NewerDatabaseError, upgradeTables } from './upgrade.ts'

const RELEASES = join(import.meta.dirname, 'releases')

let folder: string
beforeEach(() => {
  folder = mkdtempSync(join(process.env.ZINTRA_USER_DATA_ROOT!, 'upgrade-'))
})

const tablesOf = (db: DatabaseSync) =>
  db
    .prepare('SELECT name, type, sql FROM sqlite_schema WHERE sql IS NOT NULL ORDER BY name')
    .all()
    .map(({ name, type, sql }) => ({ name, type, sql: String(sql).replace(/\s+/g, ' ') }))

const rowsOf = (db: DatabaseSync) =>
  Object.fromEntries(
    tablesOf(db)
      .filter(({ type }) => type === 'table')
      .map(({ name }) => [name, db.prepare(`SELECT count(*) AS rows FROM ${name}`).get()?.rows]),
  )

describe.each([
  ['database', (path: string) => openDatabase(path).db],
  ['analytics', openStore],
])('the %s', (name, open) => {
  // Every other test begins with a new file, and so knows only its tables.
  test.each(readdirSync(RELEASES).filter(file => file.endsWith(`-${name}.sqlite`)))(
    'of an installation gets the tables of a new one, and keeps what is in them: %s',
    file => {
      const path = join(folder, 'stored.sqlite')
      copyFileSync(join(RELEASES, file), path)
      const stored = new DatabaseSync(path)
      const rows = rowsOf(stored)
      stored.close()
      const upgraded = open(path)
      expect(tablesOf(upgraded)).toEqual(tablesOf(open(join(folder, 'new.sqlite'))))
      expect(rowsOf(upgraded)).toMatchObject(rows)
      upgraded.close()
    },
  )

  test('of a newer version is refused, and left as it is', () => {
    const path = join(folder, 'newer.sqlite')
    const newer = open(path)
    newer.exec('PRAGMA user_version = 1000')
    expect(() => open(path)).toThrow(NewerDatabaseError)
    expect(newer.prepare('PRAGMA user_version').get()).toEqual({ user_version: 1000 })
    newer.close()
  })
})

test('a step that fails changes nothing, and is taken again from where it stood', () => {
  const { db } = openDatabase(':memory:')
  const before = tablesOf(db)
  const { user_version: version } = db.prepare('PRAGMA user_version').get()!
  const taken = Array<string>(Number(version)).fill('SELECT no such step')
  const half = 'CREATE TABLE jars (coins INTEGER)'
  expect(() => upgradeTables(db, [...taken, `${half}; ALTER TABLE cups ADD COLUMN size`])).toThrow('cups')
  expect(tablesOf(db)).toEqual(before)
  upgradeTables(db, [...taken, half, 'INSERT INTO jars VALUES (7)'])
  upgradeTables(db, [...taken, half, 'INSERT INTO jars VALUES (7)'])
  expect(db.prepare('SELECT * FROM jars').all()).toEqual([{ coins: 7 }])
})
