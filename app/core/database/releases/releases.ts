import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { isDeepStrictEqual } from 'node:util'
import { openStore } from '../../analytics/store/schema.ts'
import { openDatabase } from '../database.ts'
import { versionOf } from '../upgrade.ts'

/** Beside this file, which doesn't ship, lies one of each as every release has left it, with rows in all tables. */
export const DATABASES: Record<string, (path: string) => DatabaseSync> = {
  database: path => openDatabase(path).db,
  analytics: openStore,
}

export const tablesOf = (db: DatabaseSync) =>
  db
    .prepare('SELECT name, type, sql FROM sqlite_schema WHERE sql IS NOT NULL ORDER BY name')
    .all()
    .map(({ name, type, sql }) => ({ name: String(name), type, sql: String(sql).replace(/\s+/g, ' ') }))

/** Differs from column to column, unless one refers to another. Text is JSON, for steps that look into it. */
function sampleOf(db: DatabaseSync, table: string, column: string): string | number | Buffer {
  const reference = db
    .prepare(`
      SELECT "table" AS parent, coalesce("to", (SELECT name FROM pragma_table_info("table") WHERE pk)) AS key
      FROM pragma_foreign_key_list(?) WHERE "from" = ?`)
    .get(table, column)
  if (reference) return sampleOf(db, String(reference.parent), String(reference.key))
  const { cid, type } = db
    .prepare('SELECT cid, type FROM pragma_table_info(?) WHERE name = ?')
    .get(table, column)!
  if (type === 'TEXT') return JSON.stringify({ [table]: column })
  return type === 'BLOB' ? Buffer.from(column) : Number(cid) + 1
}

/** Gives every table a row more, with a value in each column. */
export function fillTables(db: DatabaseSync): void {
  // A row may come before the one that it belongs to.
  db.exec('PRAGMA foreign_keys = OFF')
  for (const { name: table, type } of tablesOf(db)) {
    if (type !== 'table' || table === 'sqlite_sequence') continue
    const columns = db.prepare('SELECT name FROM pragma_table_info(?)').all(table)
    const row = columns.map(({ name }) => sampleOf(db, table, String(name)))
    db.prepare(`INSERT OR REPLACE INTO ${table} VALUES (${row.map(() => '?').join()})`).run(...row)
  }
}

function isOfToday(path: string, open: (path: string) => DatabaseSync): boolean {
  const [released, today] = [new DatabaseSync(path), open(':memory:')]
  // Files of 0.9.2 are from before the steps were counted.
  const [before, now] = [released, today].map(db => [Math.max(1, versionOf(db)), tablesOf(db)])
  released.close()
  return isDeepStrictEqual(before, now)
}

const filesOf = (version: string, folder: string) =>
  Object.entries(DATABASES).map(([name, open]) => ({ path: join(folder, `${version}-${name}.sqlite`), open }))

/** The files of a release that has gone out with other tables than today's. */
export const findOutdated = (version: string, folder = import.meta.dirname): string[] =>
  filesOf(version, folder)
    .filter(({ path, open }) => existsSync(path) && !isOfToday(path, open))
    .map(({ path }) => path)

/** Answers those that are new. */
export function keepTables(version: string, folder = import.meta.dirname): string[] {
  const missing = filesOf(version, folder).filter(({ path }) => !existsSync(path))
  for (const { path, open } of missing) {
    const db = open(path)
    fillTables(db)
    db.close()
  }
  return missing.map(({ path }) => path)
}
