import { existsSync, mkdirSync } from 'node:fs'
import { dirname } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { METRICS, type Metric } from '#contracts/features/analytics.ts'
import { upgradeTables } from '../../database/upgrade.ts'

/** A piece of SQL for each of the counts. */
export const eachCount = (sql: (metric: Metric) => string) => METRICS.map(sql).join(', ')

/** Those of the first release. A later one is a column more: `METRICS` says what is asked for, not what a file has. */
const FIRST_COUNTS = ['coins', 'gifts', 'likes', 'shares', 'chats', 'follows', 'subscribes']
  .map(metric => `${metric} REAL NOT NULL DEFAULT 0`)
  .join(', ')

const SETTINGS = `
  PRAGMA journal_mode = WAL;
  PRAGMA synchronous = NORMAL;
  PRAGMA foreign_keys = ON;
  PRAGMA secure_delete = ON`

/**
 * For `upgradeTables`. `creator` is the key of the streamer whose stream it was. Counts are REAL, because an integer
 * beyond what JavaScript counts exactly would make its row unreadable.
 */
const TABLES = [
  `
  CREATE TABLE IF NOT EXISTS streams (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    creator TEXT NOT NULL,
    room TEXT NOT NULL,
    handle TEXT NOT NULL,
    startedAt INTEGER NOT NULL,
    lastSeenAt INTEGER NOT NULL,
    endedAt INTEGER,
    liveMs INTEGER NOT NULL DEFAULT 0,
    peakViewers REAL NOT NULL DEFAULT 0,
    joins INTEGER NOT NULL DEFAULT 0,
    ${FIRST_COUNTS},
    UNIQUE (creator, room)
  );
  CREATE TABLE IF NOT EXISTS viewers (
    id TEXT PRIMARY KEY,
    username TEXT NOT NULL,
    displayName TEXT NOT NULL,
    avatarAt INTEGER,
    avatar BLOB
  );
  CREATE TABLE IF NOT EXISTS stream_viewers (
    stream INTEGER NOT NULL REFERENCES streams ON DELETE CASCADE,
    viewer TEXT NOT NULL REFERENCES viewers ON DELETE CASCADE,
    lastSeenAt INTEGER NOT NULL,
    ${FIRST_COUNTS},
    PRIMARY KEY (stream, viewer)
  ) WITHOUT ROWID;
  -- On which Zintra has run, counted from 1970. They tell whether the computer's date can be believed.
  CREATE TABLE IF NOT EXISTS days (day INTEGER PRIMARY KEY);
  CREATE INDEX IF NOT EXISTS stream_viewers_by_viewer ON stream_viewers (viewer)`,
]

/** Of a stream that outlasted the application nobody else tells the end. If it still runs, its next event reopens it. */
const END_STREAMS = 'UPDATE streams SET endedAt = lastSeenAt WHERE endedAt IS NULL'

/** Throws for a file that is no database or a newer version's, and leaves it as it is. */
export function openStore(path: string): DatabaseSync {
  mkdirSync(dirname(path), { recursive: true, mode: 0o700 })
  if (existsSync(path)) {
    // A connection that may write would delete the journal as it closes.
    const probe = new DatabaseSync(path, { readOnly: true })
    try {
      probe.exec('SELECT count(*) FROM sqlite_schema')
    } finally {
      probe.close()
    }
  }
  const db = new DatabaseSync(path)
  try {
    db.exec(SETTINGS)
    // Without a copy, which would keep viewers whom the streamer deletes. An older version leaves the file alone.
    upgradeTables(db, TABLES)
    db.exec(END_STREAMS)
    return db
  } catch (error) {
    db.close()
    throw error
  }
}
