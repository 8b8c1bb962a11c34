import type { DatabaseSync, SQLInputValue } from 'node:sqlite'
import {
  type ChartPoint,
  type Counts,
  countsOf,
  type ExportKind,
  METRICS,
  type Metric,
  type Paged,
  type Paging,
  type Period,
  type Stream,
  type Summary,
  type Supporter,
  type SupporterSort,
} from '#contracts/features/analytics.ts'
import { keyOf } from '../streamer.ts'
import { streamsCsv, supportersCsv } from './csv.ts'
import { localDay, startOfDay } from './days.ts'
import { eachCount } from './schema.ts'

/** Who asks, and when. */
export interface Scope {
  streamer: string
  handle: string
  now: number
}

export type Reads = Omit<ReturnType<typeof createReads>, 'avatar'>

type Values = Record<string, SQLInputValue>

const EVERYTHING: Paging = { offset: 0, limit: -1 }

/**
 * What was recorded before the sign-in knows only a name. Before and after an account's streams under it, somebody else
 * may have had it.
 */
const FROM_BEFORE_SIGN_IN = `SELECT id FROM streams JOIN (
  SELECT key_of(handle) AS name,
    max(startedAt) FILTER (WHERE creator = :streamer) AS until,
    max(startedAt) FILTER (WHERE creator NOT IN (:streamer, key_of(handle))) AS others
  FROM streams GROUP BY handle
) ON creator = name WHERE startedAt <= until AND (others > until OR startedAt > ifnull(others, 0))`
const IS_OURS = `(creator = :streamer OR handle = nullif(:handle, '') OR id IN (${FROM_BEFORE_SIGN_IN}))
  AND startedAt >= :since`
const IN_OUR_STREAMS = `stream IN (SELECT id FROM streams WHERE ${IS_OURS})`
const STREAM_COLUMNS = 'id, handle, startedAt, streams.lastSeenAt, endedAt, liveMs, peakViewers, joins'
const COUNTS = eachCount(metric => metric)
const SUMS = eachCount(metric => `total(${metric}) AS ${metric}`)

const ORDERS: Record<SupporterSort, string> = {
  coins: 'coins DESC, likes DESC, chats DESC, viewer',
  likes: 'likes DESC, coins DESC, chats DESC, viewer',
  chats: 'chats DESC, coins DESC, likes DESC, viewer',
}

/** Without a period, all that is kept. */
function within({ streamer, handle, now }: Scope, days?: Period): Values {
  return { streamer, handle, since: days ? startOfDay(now, days - 1) : 0 }
}

export function createReads(db: DatabaseSync) {
  db.function('key_of', { deterministic: true }, name => keyOf(String(name)))

  /** Rows with their counts gathered under `counts`, read one by one: an export has hundreds of thousands. */
  function* select<Item extends { counts: Counts }>(sql: string, values: Values): Generator<Item> {
    for (const row of db.prepare(sql).iterate(values)) {
      const counts = countsOf(metric => Number(row[metric]))
      for (const metric of METRICS) delete row[metric]
      yield { ...row, counts } as Item
    }
  }

  const count = (sql: string, values: Values) => Number(db.prepare(sql).get(values)?.total)

  const countSupporters = (values: Values) =>
    count(`SELECT count(DISTINCT viewer) AS total FROM stream_viewers WHERE ${IN_OUR_STREAMS}`, values)

  function eachStream(values: Values, paging: Paging): Generator<Stream> {
    const sql = `SELECT ${STREAM_COLUMNS}, ${COUNTS} FROM streams WHERE ${IS_OURS}
      ORDER BY startedAt DESC, id DESC LIMIT :limit OFFSET :offset`
    return select(sql, { ...values, ...paging })
  }

  function* eachSupporter(
    where: string,
    values: Values,
    sort: SupporterSort,
    paging: Paging,
  ): Generator<Supporter> {
    const sql = `
      SELECT id, username, displayName, avatarAt IS NOT NULL AS hasAvatar, streams, lastSeenAt, ${COUNTS}
      FROM (
        SELECT viewer, count(*) AS streams, max(lastSeenAt) AS lastSeenAt, ${SUMS} FROM stream_viewers
        WHERE ${where} GROUP BY viewer ORDER BY ${ORDERS[sort]} LIMIT :limit OFFSET :offset
      ) JOIN viewers ON id = viewer ORDER BY ${ORDERS[sort]}`
    for (const row of select<Supporter>(sql, { ...values, ...paging }))
      yield { ...row, hasAvatar: Boolean(row.hasAvatar) }
  }

  return {
    /** Whose streams are on the disk too, but not among those that are shown. */
    otherHandles(scope: Scope): string[] {
      const sql = `SELECT handle FROM streams WHERE (${IS_OURS}) IS NOT TRUE AND handle <> ''
        GROUP BY handle ORDER BY max(startedAt) DESC LIMIT 3`
      return db
        .prepare(sql)
        .all(within(scope))
        .map(({ handle }) => String(handle))
    },

    summary(scope: Scope, days: Period): Summary {
      const sql = `SELECT count(*) AS streams, total(liveMs) AS liveMs, total(joins) AS joins,
        ifnull(max(peakViewers), 0) AS peakViewers, ${SUMS} FROM streams WHERE ${IS_OURS}`
      const values = within(scope, days)
      const [summary] = select<Summary>(sql, values)
      return { ...summary!, supporters: countSupporters(values) }
    },

    streams(scope: Scope, days: Period, paging: Paging): Paged<Stream> {
      const values = within(scope, days)
      const total = count(`SELECT count(*) AS total FROM streams WHERE ${IS_OURS}`, values)
      return { items: [...eachStream(values, paging)], total }
    },

    stream(scope: Scope, id: number) {
      const sql = `SELECT ${STREAM_COLUMNS}, ${COUNTS} FROM streams WHERE id = :id AND ${IS_OURS}`
      const [stream] = select<Stream>(sql, { ...within(scope), id })
      if (!stream) return null
      const top = eachSupporter('stream = :id', { id }, 'coins', { offset: 0, limit: 10 })
      return { stream, supporters: [...top] }
    },

    supporters(scope: Scope, days: Period, sort: SupporterSort, paging: Paging): Paged<Supporter> {
      const values = within(scope, days)
      const items = [...eachSupporter(IN_OUR_STREAMS, values, sort, paging)]
      return { items, total: countSupporters(values) }
    },

    supporter(scope: Scope, id: string) {
      const values = { ...within(scope), id }
      const [supporter] = eachSupporter(`viewer = :id AND ${IN_OUR_STREAMS}`, values, 'coins', EVERYTHING)
      if (!supporter) return null
      const sql = `SELECT ${STREAM_COLUMNS}, ${eachCount(metric => `stream_viewers.${metric}`)}
        FROM stream_viewers JOIN streams ON id = stream WHERE viewer = :id AND ${IS_OURS}
        ORDER BY startedAt DESC LIMIT 50`
      return { supporter, streams: [...select<Stream>(sql, values)] }
    },

    /** A stream belongs to the day on which it began. */
    chart(scope: Scope, days: Period, metric: Metric): ChartPoint[] {
      const byDay = Map.groupBy(eachStream(within(scope, days), EVERYTHING), stream =>
        localDay(stream.startedAt),
      )
      return Array.from({ length: days }, (_, index) => {
        const day = localDay(startOfDay(scope.now, days - 1 - index))
        return { day, value: (byDay.get(day) ?? []).reduce((sum, stream) => sum + stream.counts[metric], 0) }
      })
    },

    csv(scope: Scope, days: Period, kind: ExportKind): Uint8Array[] {
      const values = within(scope, days)
      if (kind === 'streams') return streamsCsv(eachStream(values, EVERYTHING))
      return supportersCsv(eachSupporter(IN_OUR_STREAMS, values, 'coins', EVERYTHING))
    },

    avatar(id: string): Uint8Array | null {
      const avatar = db.prepare('SELECT avatar FROM viewers WHERE id = ?').get(id)?.avatar
      return avatar instanceof Uint8Array ? avatar : null
    },
  }
}
