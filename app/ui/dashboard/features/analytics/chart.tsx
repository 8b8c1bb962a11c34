import type { TargetedPointerEvent } from 'preact'
import { useState } from 'preact/hooks'
import type { ChartPoint, Metric } from '#contracts/features/analytics.ts'
import { clamp } from '#contracts/readers.ts'
import { EmptyState } from '../../../shared/controls/empty-state.tsx'
import { Select } from '../../../shared/controls/select.tsx'
import { ask } from '../../../shared/local-server.ts'
import { Answered, period, useAnswer } from './answers.tsx'
import { dateOf, METRIC_LABELS } from './wording.ts'

const GRID_LINES = [4, 3, 2, 1, 0]
const KEY_STEPS: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1, PageUp: -7, PageDown: 7 }

/** With a time, or it would be midnight in Greenwich and the day before in America. */
const dayOf = ({ day }: ChartPoint) => dateOf(new Date(`${day}T12:00`))

/** The smallest round, whole step of which four reach the highest bar. */
function gridStep(highest: number): number {
  const power = 10 ** Math.max(0, Math.floor(Math.log10(highest / 4)))
  const steps = [1, 1.5, 2, 2.5, 3, 4, 5, 6, 8, 10].map(factor => factor * power)
  return steps.find(step => Number.isInteger(step) && step * 4 >= highest) ?? highest
}

function BarChart({ points, label }: { points: ChartPoint[]; label: string }) {
  const [pickedDay, setPickedDay] = useState<string>()
  const highest = Math.max(...points.map(point => point.value))
  const step = gridStep(highest)
  const picked =
    points.find(point => point.day === pickedDay) ?? points.find(point => point.value === highest)!
  const index = points.indexOf(picked)
  const pick = (at: number) => setPickedDay(points[clamp(at, 0, points.length - 1)]?.day)
  const reading = `${dayOf(picked)}: ${picked.value.toLocaleString()}`
  const total = points.reduce((sum, point) => sum + point.value, 0)

  function pickUnderPointer({ clientX, currentTarget }: TargetedPointerEvent<HTMLElement>): void {
    const { left, width } = currentTarget.getBoundingClientRect()
    pick(Math.floor(((clientX - left) / width) * points.length))
  }

  function pickWithKeys(event: KeyboardEvent): void {
    const by = KEY_STEPS[event.key]
    if (!by) return
    event.preventDefault()
    pick(index + by)
  }

  return (
    <figure class="stats-chart">
      <figcaption>
        <strong>{reading}</strong>
        <span class="soft">{`${total.toLocaleString()} ${label.toLowerCase()} in ${points.length} days`}</span>
      </figcaption>
      <div class="stats-scale hint" aria-hidden="true">
        {GRID_LINES.map(line => (
          <span key={line}>{(line * step).toLocaleString()}</span>
        ))}
      </div>
      <div
        class="stats-plot"
        role="slider"
        tabIndex={0}
        aria-label={`${label} by day`}
        aria-valuemin={0}
        aria-valuemax={points.length - 1}
        aria-valuenow={index}
        aria-valuetext={reading}
        onPointerMove={pickUnderPointer}
        onKeyDown={pickWithKeys}
      >
        <svg viewBox={`0 0 ${points.length} 4`} preserveAspectRatio="none" aria-hidden="true">
          <rect class="column" x={index} width={1} height={4} />
          {GRID_LINES.map(line => (
            <line key={line} x2={points.length} y1={line} y2={line} />
          ))}
          {points.map(({ day, value }, at) => {
            // A small day beside a great one is still to be seen.
            const height = value > 0 ? Math.max(value / step, 0.03) : 0
            return (
              <rect
                key={day}
                class={at === index ? 'picked' : ''}
                x={at + 0.15}
                width={0.7}
                y={4 - height}
                height={height}
              />
            )
          })}
        </svg>
      </div>
      <div class="stats-days hint" aria-hidden="true">
        {[0, Math.floor(points.length / 2), points.length - 1].map(at => (
          <span key={at}>{dayOf(points[at]!)}</span>
        ))}
      </div>
    </figure>
  )
}

export function OverTime() {
  const days = period.value
  const [metric, setMetric] = useState<Metric>('coins')
  const answer = useAnswer(
    async () => ({ ...(await ask('GET /analytics/chart', { days, metric })), label: METRIC_LABELS[metric] }),
    [days, metric],
  )
  return (
    <>
      <div class="stats-bar">
        <Select<Metric>
          label="Metric"
          hideLabel
          options={METRIC_LABELS}
          value={metric}
          onChange={setMetric}
        />
      </div>
      <Answered answer={answer}>
        {({ points, label }) =>
          points.some(point => point.value > 0) ? (
            <BarChart key={label} points={points} label={label} />
          ) : (
            <EmptyState
              state="empty"
              icon="chart"
              title={`No ${label.toLowerCase()} in this period`}
              text="Each day on which you go live gets a bar. Try another metric or a longer period."
            />
          )
        }
      </Answered>
    </>
  )
}
