import { existsSync, mkdirSync } from 'node:fs'
import { dirname } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { METRICS, type Metric } from '#contracts/features/analytics.ts'

/** A piece of SQL for each of the counts. */
export const eachCount = (sql: (metric: Metric) => string) => METRICS.map(sql).join(', ')

/** REAL, because an integer beyond what JavaScript counts exactly would make its row unreadable. */
const COUNT_COLUMNS = eachCount(metric => `${metric} REAL NOT NULL DEFAULT 0`)

/** `creator` is the key of the streamer whose stream it was. */
const SCHEMA = `
  PRAGMA journal_mode = WAL;
  PRAGMA synchronous = NORMAL;
  PRAGMA foreign_keys = ON;
  PRAGMA secure_delete = ON;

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
    ${COUNT_COLUMNS},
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
    ${COUNT_COLUMNS},
    PRIMARY KEY (stream, viewer)
  ) WITHOUT ROWID;
  -- On which Zintra has run, counted from 1970. They tell whether the computer's date can be believed.
  CREATE TABLE IF NOT EXISTS days (day INTEGER PRIMARY KEY);
  CREATE INDEX IF NOT EXISTS stream_viewers_by_viewer ON stream_viewers (viewer);

  -- Of a stream that outlasted the application nobody else tells the end. If it still runs, its next event reopens it.
  UPDATE streams SET endedAt = lastSeenAt WHERE endedAt IS NULL;`

/** Throws for a file that is no database, and leaves it as it is. */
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
    db.exec(SCHEMA)
    return db
  } catch (error) {
    db.close()
    throw error
  }
}
