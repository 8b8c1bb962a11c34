import { useLayoutEffect, useState } from 'preact/hooks'
import type { Paged, Paging, SupporterSort } from '#contracts/features/analytics.ts'
import { Button } from '../../../shared/controls/button.tsx'
import { EmptyState } from '../../../shared/controls/empty-state.tsx'
import { Segmented } from '../../../shared/controls/segmented.tsx'
import { ask } from '../../../shared/local-server.ts'
import { Answered, period, useAnswer } from './answers.tsx'
import { openStream, openSupporter } from './details.tsx'
import { countColumns, STREAM_COLUMN, Table, VIEWER_COLUMN } from './table.tsx'
import { dateOf, durationOf } from './wording.ts'

const PAGE_SIZE = 25
const SORTS: Record<SupporterSort, string> = { coins: 'Coins', likes: 'Likes', chats: 'Chats' }

/** Another `question` begins on the first page; a refresh stays where it is, if that page is still there. */
function usePages<Item>(question: string, load: (paging: Paging) => Promise<Paged<Item>>) {
  const [place, setPlace] = useState({ question, offset: 0 })
  const offset = place.question === question ? place.offset : 0
  const turnTo = (offset: number) => setPlace({ question, offset })
  const answer = useAnswer(
    async () => ({ ...(await load({ offset, limit: PAGE_SIZE })), offset }),
    [question, offset],
  )
  const { total, offset: first } = answer.value ?? { total: 0, offset }
  const lastOffset = Math.max(0, Math.ceil(total / PAGE_SIZE) - 1) * PAGE_SIZE
  // At once: a frame later it would turn back a page that the streamer has turned meanwhile.
  useLayoutEffect(() => {
    if (answer.value) turnTo(Math.min(offset, lastOffset))
  }, [answer.value])

  const range = `${(first + 1).toLocaleString()} to ${Math.min(first + PAGE_SIZE, total).toLocaleString()}`
  const pager = total > PAGE_SIZE && (
    <nav class="row stats-pager" aria-label="Pages">
      <span class="soft">{`${range} of ${total.toLocaleString()}`}</span>
      <Button small disabled={offset === 0} onClick={() => turnTo(offset - PAGE_SIZE)}>
        Previous
      </Button>
      <Button small disabled={offset >= lastOffset} onClick={() => turnTo(offset + PAGE_SIZE)}>
        Next
      </Button>
    </nav>
  )
  return { answer, pager }
}

export function Streams() {
  const days = period.value
  const { answer, pager } = usePages(`${days}`, paging => ask('GET /analytics/streams', { days, ...paging }))
  return (
    <Answered answer={answer}>
      {({ items, total }) =>
        total === 0 ? (
          <EmptyState
            state="empty"
            icon="chart"
            title="No streams in this period"
            text="Go live while Zintra is open, or choose a longer period."
          />
        ) : (
          <>
            {pager}
            <Table
              label="Streams"
              items={items}
              onOpen={openStream}
              columns={{
                ...STREAM_COLUMN,
                'Time live': stream => durationOf(stream.liveMs),
                Peak: stream => stream.peakViewers.toLocaleString(),
                ...countColumns('coins', 'likes', 'chats', 'follows'),
              }}
            />
          </>
        )
      }
    </Answered>
  )
}

export function Viewers() {
  const days = period.value
  const [sort, setSort] = useState<SupporterSort>('coins')
  const { answer, pager } = usePages(`${days} ${sort}`, paging =>
    ask('GET /analytics/supporters', { days, sort, ...paging }),
  )
  return (
    <Answered answer={answer}>
      {({ items, total }) =>
        total === 0 ? (
          <EmptyState
            state="empty"
            icon="chart"
            title="No viewers in this period"
            text="Whoever gifts, likes, shares, follows or chats in your streams is listed here."
          />
        ) : (
          <>
            <div class="stats-bar">
              <Segmented<SupporterSort>
                label="Sort by"
                hideLabel
                options={SORTS}
                value={sort}
                onChange={setSort}
              />
              {pager}
            </div>
            <Table
              label="Viewers"
              items={items}
              onOpen={openSupporter}
              columns={{
                ...VIEWER_COLUMN,
                ...countColumns('coins', 'likes', 'chats'),
                Streams: supporter => supporter.streams.toLocaleString(),
                'Last seen': supporter => dateOf(supporter.lastSeenAt),
              }}
            />
          </>
        )
      }
    </Answered>
  )
}
