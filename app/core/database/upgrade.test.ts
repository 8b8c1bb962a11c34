import { copyFileSync, mkdtempSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { beforeEach, describe, expect, test } from 'vitest'
import { openDatabase } from './database.ts'
import { DATABASES, fillTables, findOutdated, keepTables, tablesOf } from './releases/releases.ts'
import { TABLES } from './tables.ts'
import { NewerDatabaseError, upgradeTables } from './upgrade.ts'

const RELEASES = join(import.meta.dirname, 'releases')

let folder: string
beforeEach(() => {
  folder = mkdtempSync(join(process.env.ZINTRA_USER_DATA_ROOT!, 'upgrade-'))
})

/** Those of indexes too that SQLite makes of a UNIQUE. */
const namesOf = (db: DatabaseSync) =>
  db
    .prepare('SELECT name FROM sqlite_schema')
    .all()
    .map(({ name }) => name)

const rowsOf = (db: DatabaseSync) =>
  Object.fromEntries(
    tablesOf(db)
      .filter(({ type }) => type === 'table')
      .map(({ name }) => [name, db.prepare(`SELECT * FROM ${name}`).all()]),
  )

describe.each(Object.entries(DATABASES))('the %s', (name, open) => {
  // Every other test begins with a new file, and so knows only its tables.
  test.each(readdirSync(RELEASES).filter(file => file.endsWith(`-${name}.sqlite`)))(
    'of an installation gets the tables of a new one, and keeps what is in them: %s',
    file => {
      const path = join(folder, 'stored.sqlite')
      copyFileSync(join(RELEASES, file), path)
      const stored = new DatabaseSync(path)
      // In rows of its own many values are their column's default or equal another's, and would not be missed.
      fillTables(stored)
      const [names, rows] = [namesOf(stored), rowsOf(stored)]
      stored.close()
      // Whatever a step drops or changes on purpose is to be taken out of `names` and `rows` here.
      const [upgraded, fresh] = [open(path), open(join(folder, 'new.sqlite'))]
      expect(tablesOf(upgraded)).toEqual(tablesOf(fresh))
      expect(namesOf(upgraded)).toEqual(expect.arrayContaining(names))
      expect(rowsOf(upgraded)).toMatchObject(rows)
      upgraded.close()
      fresh.close()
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

  test('of a release is kept with rows in every table, and is outdated once the tables are others', () => {
    const path = keepTables('7.0.0', folder).find(kept => kept.endsWith(`-${name}.sqlite`))!
    expect(findOutdated('7.0.0', folder)).toEqual([])
    expect(keepTables('7.0.0', folder)).toEqual([])
    const kept = new DatabaseSync(path)
    expect(Object.values(rowsOf(kept)).filter(rows => !rows.length)).toEqual([])
    expect(kept.prepare('PRAGMA foreign_key_check').all()).toEqual([])
    kept.exec('CREATE TABLE earlier (name TEXT)')
    kept.close()
    expect(findOutdated('7.0.0', folder)).toEqual([path])
  })
})

const ADD = 'CREATE TABLE made_up (coins INTEGER)'
/** SQLite can't take back a NOT NULL in any other way. */
const rebuildScreens = (rows: string) => `
  CREATE TABLE rebuilt (id TEXT PRIMARY KEY, name TEXT);
  INSERT INTO rebuilt SELECT id, name FROM creator_screens ${rows};
  DROP TABLE creator_screens;
  ALTER TABLE rebuilt RENAME TO creator_screens`

function openRelease(): string {
  const path = join(folder, 'zintra.sqlite')
  copyFileSync(join(RELEASES, '0.9.2-database.sqlite'), path)
  return path
}

test('a step that fails changes nothing, and neither do those before it', () => {
  const { db } = openDatabase(openRelease())
  const before = tablesOf(db)
  const more = [...TABLES, ADD]
  expect(() => upgradeTables(db, [...more, 'ALTER TABLE cups ADD COLUMN size'])).toThrow('cups')
  expect(() => upgradeTables(db, [...more, rebuildScreens('WHERE false')])).toThrow('part rows')
  expect(tablesOf(db)).toEqual(before)
  expect(db.prepare('PRAGMA foreign_keys').get()).toEqual({ foreign_keys: 1 })
  for (let start = 0; start < 2; start++) upgradeTables(db, [...more, 'INSERT INTO made_up VALUES (7)'])
  expect(db.prepare('SELECT * FROM made_up').all()).toEqual([{ coins: 7 }])
  db.close()
})

test('a table that is rebuilt keeps what belongs to its rows, and later takes it along again', () => {
  const { db } = openDatabase(openRelease(), [...TABLES, rebuildScreens('')])
  const assignments = db.prepare('SELECT count(*) AS count FROM creator_screen_overlays')
  expect(assignments.get()).toEqual({ count: 1 })
  db.exec('DELETE FROM creator_screens')
  expect(assignments.get()).toEqual({ count: 0 })
  db.close()
})
