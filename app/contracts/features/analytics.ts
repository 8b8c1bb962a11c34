/** Statistics of past streams. They are sums only: no single event and no chat text is kept. Times are milliseconds. */

export const METRICS = ['coins', 'gifts', 'likes', 'shares', 'chats', 'follows', 'subscribes'] as const
export type Metric = (typeof METRICS)[number]
export type Counts = Record<Metric, number>

export const countsOf = (amountOf: (metric: Metric) => number) =>
  Object.fromEntries(METRICS.map(metric => [metric, amountOf(metric)])) as Counts

export const PERIODS = [7, 30, 90, 365] as const
/** So many local days, today included. */
export type Period = (typeof PERIODS)[number]
export const DEFAULT_PERIOD = 30

export const SUPPORTER_SORTS = ['coins', 'likes', 'chats'] as const
export type SupporterSort = (typeof SUPPORTER_SORTS)[number]

export const EXPORT_KINDS = ['streams', 'supporters'] as const
export type ExportKind = (typeof EXPORT_KINDS)[number]

export const exportFileName = (kind: ExportKind, days: Period) => `zintra-${kind}-${days}-days.csv`

export interface AnalyticsStatus {
  state: 'idle' | 'recording' | 'paused' | 'storage-error'
  retentionDays: number
  /** Since the application started. */
  lostEvents: number
  /** Whose streams are shown. Empty while no username is saved. */
  handle: string
  /** Of other usernames, those that streamed last. Their streams are kept too, but not shown. */
  otherHandles: string[]
}

export interface Summary {
  streams: number
  liveMs: number
  peakViewers: number
  supporters: number
  joins: number
  counts: Counts
}

export interface Stream {
  id: number
  handle: string
  startedAt: number
  lastSeenAt: number
  /** Null also for a stream whose end we didn't see. */
  endedAt: number | null
  /** For how long we were connected. */
  liveMs: number
  peakViewers: number
  joins: number
  counts: Counts
}

/** A viewer, with their sums over the streams that were asked about. */
export interface Supporter {
  id: string
  username: string
  displayName: string
  hasAvatar: boolean
  streams: number
  lastSeenAt: number
  counts: Counts
}

export interface ChartPoint {
  /** The local day, as 2026-12-31. */
  day: string
  value: number
}

export interface Paging {
  offset: number
  limit: number
}

export interface Paged<Item> {
  items: Item[]
  total: number
}

type Query<More = unknown> = Partial<{ days: Period } & More>

/** Beside these, `GET /analytics/avatar/:id` answers a JPEG and `GET /analytics/export?days&kind` a CSV file. */
export interface AnalyticsApi {
  'GET /analytics/status': () => AnalyticsStatus
  'GET /analytics/summary': (query: Query) => Summary
  'GET /analytics/streams': (query: Query<Paging>) => Paged<Stream>
  'GET /analytics/streams/:id': () => { stream: Stream; supporters: Supporter[] }
  'GET /analytics/supporters': (query: Query<Paging & { sort: SupporterSort }>) => Paged<Supporter>
  /** The `counts` of these streams are this viewer's share of them. */
  'GET /analytics/supporters/:id': () => { supporter: Supporter; streams: Stream[] }
  'GET /analytics/chart': (query: Query<{ metric: Metric }>) => { points: ChartPoint[] }
  'POST /analytics/preferences': (body: { retentionDays: number }) => AnalyticsStatus
  'DELETE /analytics/supporters/:id': () => { status: 'ok' }
  'DELETE /analytics/history': () => { status: 'ok' }
}
