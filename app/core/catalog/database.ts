import { mkdirSync } from 'node:fs'
import { dirname, join, resolve } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { DATA_DIR } from '../paths.ts'

/** The application's database: the gift catalog, and the alerts that the streamer designs. */
export const DB_PATH = resolve(process.env.ZINTRA_CATALOG_DB?.trim() || join(DATA_DIR, 'zintra.sqlite'))

export function openDatabase(path: string): DatabaseSync {
  mkdirSync(dirname(path), { recursive: true })
  const db = new DatabaseSync(path)
  db.exec('PRAGMA journal_mode = WAL; PRAGMA foreign_keys = ON')
  return db
}

let shared: DatabaseSync | undefined

/** For what the streamer saves: a write has reached the disk when it returns. Creates no tables. */
export function getDb(): DatabaseSync {
  shared ??= openDatabase(DB_PATH)
  return shared
}
