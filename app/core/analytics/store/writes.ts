import type { DatabaseSync } from 'node:sqlite'
import { countsOf } from '#contracts/features/analytics.ts'
import type { Entry, EntryViewer } from '../entries.ts'
import type { StreamChange } from '../recorder.ts'
import { eachCount } from './schema.ts'

const DAY_MS = 86_400_000
const AVATAR_LIFE_MS = 7 * DAY_MS

const sumOf = (entries: Entry[], field: Exclude<keyof Entry, 'viewer'>) =>
  entries.reduce((sum, entry) => sum + (entry[field] ?? 0), 0)

const sumsOf = (entries: Entry[]) => countsOf(metric => sumOf(entries, metric))

export function createWrites(db: DatabaseSync) {
  const addCounts = eachCount(metric => `${metric} = ${metric} + :${metric}`)
  // By the handle too: signing in during a stream changes the streamer's key.
  const findStream = db.prepare(
    `SELECT id FROM streams WHERE room = :room AND (creator = :streamer OR handle = nullif(:handle, ''))`,
  )
  const insertStream = db.prepare(`
    INSERT INTO streams (creator, room, handle, startedAt, lastSeenAt)
    VALUES (:streamer, :room, :handle, :from, :from) RETURNING id`)
  const addToStream = db.prepare(`
    UPDATE streams SET lastSeenAt = max(lastSeenAt, :until), endedAt = :endedAt, liveMs = liveMs + :liveMs,
      peakViewers = max(peakViewers, :peak), joins = joins + :joins, ${addCounts}
    WHERE id = :stream`)
  const nameViewer = db.prepare(`
    INSERT INTO viewers (id, username, displayName) VALUES (:id, :username, :displayName)
    ON CONFLICT DO UPDATE SET username = :username, displayName = :displayName RETURNING avatarAt`)
  const addToViewer = db.prepare(`
    INSERT INTO stream_viewers (stream, viewer, lastSeenAt, ${eachCount(metric => metric)})
    VALUES (:stream, :id, :at, ${eachCount(metric => `:${metric}`)})
    ON CONFLICT DO UPDATE SET lastSeenAt = :at, ${addCounts}`)

  function inTransaction<Result>(work: () => Result): Result {
    db.exec('BEGIN IMMEDIATE')
    try {
      const result = work()
      db.exec('COMMIT')
      return result
    } catch (error) {
      if (db.isTransaction) db.exec('ROLLBACK')
      throw error
    }
  }

  /** Answers the viewers whose avatar is missing or old. */
  function writeChange(
    { stream: identity, from, entries, ...times }: StreamChange,
    now: number,
  ): EntryViewer[] {
    const row = findStream.get({ ...identity }) ?? insertStream.get({ ...identity, from })
    const stream = Number(row?.id)
    const peak = entries.reduce((most, entry) => Math.max(most, entry.audience ?? 0), 0)
    const counts = sumsOf(entries)
    counts.likes += sumOf(entries, 'otherLikes')
    addToStream.run({ stream, ...times, peak, joins: sumOf(entries, 'joins'), ...counts })

    const withoutAvatar: EntryViewer[] = []
    for (const own of Map.groupBy(entries, entry => entry.viewer?.id).values()) {
      const { viewer, at } = own.at(-1)!
      if (!viewer) continue
      const { id, username, displayName } = viewer
      const avatarAt = nameViewer.get({ id, username, displayName })?.avatarAt
      addToViewer.run({ stream, id, at, ...sumsOf(own) })
      if (!avatarAt || now - Number(avatarAt) > AVATAR_LIFE_MS) withoutAvatar.push(viewer)
    }
    return withoutAvatar
  }

  let hasRemains = false

  /**
   * One start with a date that is years ahead would delete everything. So a date counts when Zintra, or a stream, has
   * run also a week to a month before it. After a longer pause that takes a week.
   */
  function isBelievable(now: number): boolean {
    const today = Math.floor(now / DAY_MS)
    db.prepare('INSERT OR IGNORE INTO days VALUES (?)').run(today)
    const days = `SELECT day FROM days UNION ALL SELECT lastSeenAt / ${DAY_MS} FROM streams`
    const earlier = db.prepare(`SELECT 1 FROM (${days}) WHERE day BETWEEN ? AND ?`)
    return earlier.get(today - 30, today - 7) !== undefined
  }

  /** What was deleted would live on in the journal, and in the unused corners of pages that were rearranged. */
  function wipeRemains(): void {
    hasRemains = true
    try {
      db.exec('VACUUM; PRAGMA wal_checkpoint(TRUNCATE)')
      hasRemains = false
    } catch (error) {
      // It takes as much room as the whole file. The deletion itself stands, so the daily clean-up tries again.
      console.warn(`[analytics] What was deleted can't be wiped yet: ${(error as Error).message}`)
    }
  }

  function deleteBefore(now: number, before: number): boolean {
    return inTransaction(() => {
      if (!isBelievable(now)) return false
      if (!db.prepare('DELETE FROM streams WHERE lastSeenAt < ?').run(before).changes) return false
      db.exec('DELETE FROM viewers WHERE NOT EXISTS (SELECT 1 FROM stream_viewers WHERE viewer = viewers.id)')
      return true
    })
  }

  return {
    write: (batch: StreamChange[], now: number) =>
      inTransaction(() =>
        batch.flatMap(change =>
          writeChange(change, now).map(viewer => ({ room: change.stream.room, viewer })),
        ),
      ),

    /** Never brings a deleted viewer back. */
    saveAvatar(id: string, jpeg: Uint8Array, now: number): void {
      db.prepare('UPDATE viewers SET avatar = ?, avatarAt = ? WHERE id = ?').run(jpeg, now, id)
    },

    prune(now: number, before: number): void {
      try {
        if (deleteBefore(now, before) || hasRemains) wipeRemains()
      } catch (error) {
        // A full disk has no room for it, but still for the stream that runs: that is no failure to save.
        console.warn(`[analytics] Old streams can't be deleted yet: ${(error as Error).message}`)
      }
    },

    deleteViewer(id: string): boolean {
      const wasKnown = db.prepare('DELETE FROM viewers WHERE id = ?').run(id).changes > 0
      if (wasKnown) wipeRemains()
      return wasKnown
    },

    deleteAll(): void {
      inTransaction(() => db.exec('DELETE FROM stream_viewers; DELETE FROM streams; DELETE FROM viewers'))
      wipeRemains()
    },
  }
}
