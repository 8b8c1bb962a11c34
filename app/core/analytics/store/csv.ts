import { type Counts, METRICS, type Stream, type Supporter } from '../../../contracts/features/analytics.ts'
import { localTime } from './days.ts'

type Cell = string | number

/** Without it, spreadsheets take the file for one in the system's own code page. */
const BYTE_ORDER_MARK = '\uFEFF'

/** Viewers choose their names, and a spreadsheet would run one that begins like a formula. */
function quote(cell: Cell): string {
  const text = String(cell).replace(/^[=+\-@\t\r]/, "'$&")
  return `"${text.replaceAll('"', '""')}"`
}

function csvOf<Item extends { counts: Counts }>(
  items: Item[],
  columns: Record<string, (item: Item) => Cell>,
): string {
  const cellsOf = (item: Item) => [
    ...Object.values(columns).map(read => read(item)),
    ...METRICS.map(metric => item.counts[metric]),
  ]
  const rows = [[...Object.keys(columns), ...METRICS], ...items.map(cellsOf)]
  return BYTE_ORDER_MARK + rows.map(row => `${row.map(quote).join(',')}\r\n`).join('')
}

export const streamsCsv = (streams: Stream[]) =>
  csvOf(streams, {
    handle: stream => stream.handle,
    started: stream => localTime(stream.startedAt),
    ended: stream => (stream.endedAt === null ? '' : localTime(stream.endedAt)),
    'live seconds': stream => Math.round(stream.liveMs / 1000),
    'peak viewers': stream => stream.peakViewers,
    joins: stream => stream.joins,
  })

export const supportersCsv = (supporters: Supporter[]) =>
  csvOf(supporters, {
    id: supporter => supporter.id,
    username: supporter => supporter.username,
    name: supporter => supporter.displayName,
    streams: supporter => supporter.streams,
    'last seen': supporter => localTime(supporter.lastSeenAt),
  })
