import type { ComponentChildren } from 'preact'
import type { Counts, Metric, Stream, Supporter } from '#contracts/features/analytics.ts'
import { Avatar } from './avatar.tsx'
import { METRIC_LABELS, momentOf, nameOf } from './wording.ts'

/** By their headings. The first names the row. */
type Columns<Item> = Record<string, (item: Item) => ComponentChildren>

export function countColumns(...metrics: Metric[]): Columns<{ counts: Counts }> {
  const columnOf = (metric: Metric) => (item: { counts: Counts }) => item.counts[metric].toLocaleString()
  return Object.fromEntries(metrics.map(metric => [METRIC_LABELS[metric], columnOf(metric)]))
}

export const STREAM_COLUMN: Columns<Stream> = { Stream: stream => momentOf(stream.startedAt) }

export const VIEWER_COLUMN: Columns<Supporter> = {
  Viewer: supporter => (
    <span class="stats-viewer">
      <Avatar supporter={supporter} />
      <bdi>{nameOf(supporter)}</bdi>
      <bdi class="hint">@{supporter.username}</bdi>
    </span>
  ),
}

interface TableProps<Item> {
  label: string
  items: Item[]
  columns: Columns<Item>
  onOpen(item: Item): void
}

/** A click anywhere in a row opens it. The keyboard does so with the button in its first cell. */
export function Table<Item extends { id: string | number }>({
  label,
  items,
  columns,
  onOpen,
}: TableProps<Item>) {
  const [first, ...others] = Object.values(columns)
  return (
    <table class="stats-table" aria-label={label}>
      <thead>
        <tr>
          {Object.keys(columns).map(heading => (
            <th key={heading} scope="col">
              {heading}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {items.map(item => (
          <tr key={item.id} onClick={() => onOpen(item)}>
            <th scope="row">
              <button type="button">{first?.(item)}</button>
            </th>
            {others.map((cell, index) => (
              <td key={index}>{cell(item)}</td>
            ))}
          </tr>
        ))}
      </tbody>
    </table>
  )
}
