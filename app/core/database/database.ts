import { mkdirSync, renameSync } from 'node:fs'
import { dirname, join, resolve } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { asideName } from '../files/aside-name.ts'
import { fileExists } from '../files/file-exists.ts'
import { DATA_DIR } from '../paths.ts'
import { tolerate } from '../tolerate.ts'
import { keepCopy } from './copies.ts'
import { TABLES } from './tables.ts'
import { upgradeTables, versionOf } from './upgrade.ts'

/** The application's database: the gift catalog, and the alerts that the streamer designs. */
export const DB_PATH = resolve(process.env.ZINTRA_CATALOG_DB?.trim() || join(DATA_DIR, 'zintra.sqlite'))

const SQLITE_CORRUPT = 11
const SQLITE_NOTADB = 26
/** The database itself goes last: a journal that a crash left behind would be played into the new one. */
const FILE_ENDINGS = ['-wal', '-shm', '-journal', '']

/** A file that is locked or out of reach is not damaged. */
function isDamaged(path: string): boolean {
  let db: DatabaseSync | undefined
  try {
    // A connection that may write would delete the journal as it closes.
    db = new DatabaseSync(path, { readOnly: true })
    return db.prepare('PRAGMA quick_check(1)').get()?.quick_check !== 'ok'
  } catch (error) {
    const { errcode = 0 } = error as { errcode?: number }
    return [SQLITE_CORRUPT, SQLITE_NOTADB].includes(errcode & 0xff)
  } finally {
    db?.close()
  }
}

function putAside(path: string): string {
  const aside = asideName(path, Date.now())
  for (const ending of FILE_ENDINGS) {
    if (fileExists(path + ending)) renameSync(path + ending, aside + ending)
  }
  console.warn(`[database] Started a new database. The damaged one is kept as ${aside}`)
  return aside
}

/** For whoever goes back to an older version, which would refuse the upgraded file. */
function copyBeforeUpgrade(db: DatabaseSync, path: string, steps: number): void {
  const version = versionOf(db)
  const isNew = !db.prepare('SELECT 1 FROM sqlite_schema').get()
  // The first step changes no stored file.
  if (isNew || Math.max(version, 1) >= steps) return
  // A disk that is full of other things must not keep the streamer from a show.
  tolerate(`Copying ${path} before its upgrade`, () => keepCopy(db, path, version))
}

/**
 * A write has reached the disk when it returns. `damagedCopy` says where a damaged file was put, so that the streamer
 * can be told.
 */
export function openDatabase(
  path: string,
  tables: readonly string[] = TABLES,
): { db: DatabaseSync; damagedCopy: string | null } {
  mkdirSync(dirname(path), { recursive: true, mode: 0o700 })
  const damagedCopy = isDamaged(path) ? putAside(path) : null
  const db = new DatabaseSync(path)
  try {
    db.exec('PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL; PRAGMA foreign_keys = ON')
    copyBeforeUpgrade(db, path, tables.length)
    upgradeTables(db, tables)
  } catch (error) {
    // Windows neither moves nor deletes a file that is open.
    db.close()
    throw error
  }
  return { db, damagedCopy }
}

/** For writes that come in storms. A crash of ours loses nothing; a power cut may lose the last moments. */
export function withoutWaitingForDisk(db: DatabaseSync, write: () => void): void {
  db.exec('PRAGMA synchronous = NORMAL')
  try {
    write()
  } finally {
    db.exec('PRAGMA synchronous = FULL')
  }
}
