import { type Counts, METRICS, type Stream } from '#contracts/features/analytics.ts'
import { durationOf, METRIC_LABELS } from './wording.ts'

type Figures = Record<string, string | number>

export const audienceOf = ({
  liveMs,
  peakViewers,
  joins,
}: Pick<Stream, 'liveMs' | 'peakViewers' | 'joins'>): Figures => ({
  'Time live': durationOf(liveMs),
  'Peak viewers': peakViewers,
  Joins: joins,
})

export function Totals({ counts, more }: { counts: Counts; more: Figures }) {
  const figures = [
    ...METRICS.map(metric => [METRIC_LABELS[metric], counts[metric]] as const),
    ...Object.entries(more),
  ]
  return (
    <dl class="stats-totals">
      {figures.map(([label, value]) => (
        <div key={label}>
          <dt>{label}</dt>
          <dd>{value.toLocaleString()}</dd>
        </div>
      ))}
    </dl>
  )
}
