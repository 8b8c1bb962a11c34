import { EmptyState } from '../../../shared/controls/empty-state.tsx'
import { ask } from '../../../shared/local-server.ts'
import { Answered, period, useAnswer } from './answers.tsx'
import { TopSupporters } from './details.tsx'
import { audienceOf, Totals } from './totals.tsx'

export function Glance() {
  const days = period.value
  const answer = useAnswer(
    () =>
      Promise.all([
        ask('GET /analytics/summary', { days }),
        ask('GET /analytics/supporters', { days, limit: 5 }),
      ]),
    [days],
  )
  return (
    <Answered answer={answer}>
      {([summary, top]) =>
        summary.streams === 0 ? (
          <EmptyState
            state="empty"
            icon="chart"
            title="Nothing to show yet"
            text="Go live on TikTok while Zintra is open, and your totals appear here."
          />
        ) : (
          <>
            <Totals
              counts={summary.counts}
              more={{ Supporters: summary.supporters, Streams: summary.streams, ...audienceOf(summary) }}
            />
            <TopSupporters supporters={top.items} />
          </>
        )
      }
    </Answered>
  )
}
