import { signal } from '@preact/signals'
import { useLayoutEffect, useState } from 'preact/hooks'
import type { Stream, Supporter } from '#contracts/features/analytics.ts'
import { Button } from '../../../shared/controls/button.tsx'
import { confirmAction, Dialog } from '../../../shared/controls/dialog.tsx'
import { toast } from '../../../shared/controls/toast.ts'
import { ask, reasonOf } from '../../../shared/local-server.ts'
import { Answered, refresh, useAnswer } from './answers.tsx'
import { countColumns, STREAM_COLUMN, Table, VIEWER_COLUMN } from './table.tsx'
import { audienceOf, Totals } from './totals.tsx'
import { momentOf, nameOf } from './wording.ts'

const opened = signal<{ stream: Stream } | { supporter: Supporter } | null>(null)

export function openStream(stream: Stream): void {
  opened.value = { stream }
}

export function openSupporter(supporter: Supporter): void {
  opened.value = { supporter }
}

function close(): void {
  opened.value = null
}

const COUNTS = countColumns('coins', 'gifts', 'likes', 'chats')

export function TopSupporters({ supporters }: { supporters: Supporter[] }) {
  return (
    <>
      <h3>Top supporters</h3>
      {supporters.length > 0 ? (
        <Table
          label="Top supporters"
          items={supporters}
          columns={{ ...VIEWER_COLUMN, ...COUNTS }}
          onOpen={openSupporter}
        />
      ) : (
        <p class="soft">Viewers who gift, like or chat are listed here.</p>
      )}
    </>
  )
}

function StreamDetail({ stream: { id, startedAt, handle } }: { stream: Stream }) {
  const answer = useAnswer(() => ask('GET /analytics/streams/:id', { id }))
  return (
    <Dialog
      size="large"
      kicker="Stream"
      title={momentOf(startedAt)}
      text={handle && `@${handle}`}
      onClose={close}
    >
      <Answered answer={answer}>
        {({ stream, supporters }) => (
          <>
            <Totals counts={stream.counts} more={audienceOf(stream)} />
            <TopSupporters supporters={supporters} />
          </>
        )}
      </Answered>
    </Dialog>
  )
}

function SupporterDetail({ supporter }: { supporter: Supporter }) {
  const { id, username } = supporter
  const answer = useAnswer(() => ask('GET /analytics/supporters/:id', { id }))
  const [isDeleting, setDeleting] = useState(false)
  const [failure, setFailure] = useState('')
  // Until the numbers are there, the first button is "Delete".
  useLayoutEffect(() => document.querySelector<HTMLElement>('.dialog-close')!.focus(), [])

  async function remove(): Promise<void> {
    const text = `The name, picture and numbers of @${username} are removed for good. The totals of your streams stay.`
    if (!(await confirmAction({ title: 'Delete this viewer?', text, action: 'Delete viewer', danger: true })))
      return
    setDeleting(true)
    try {
      await ask('DELETE /analytics/supporters/:id', { id })
      toast('Viewer deleted.', 'success')
      close()
      refresh()
    } catch (error) {
      setFailure(reasonOf(error, 'The viewer could not be deleted.'))
      setDeleting(false)
    }
  }

  const footer = (
    <>
      {failure && (
        <p class="notice" role="alert">
          {failure}
        </p>
      )}
      <Button icon="remove" busy={isDeleting} onClick={remove}>
        Delete
      </Button>
    </>
  )
  return (
    <Dialog
      size="large"
      kicker="Viewer"
      title={nameOf(supporter)}
      text={`@${username}, in all the streams that are kept`}
      footer={footer}
      onClose={close}
    >
      <Answered answer={answer}>
        {({ supporter: { counts, streams: total }, streams }) => (
          <>
            <Totals counts={counts} more={{ Streams: total }} />
            <h3>Latest streams</h3>
            <Table
              label="Latest streams"
              items={streams}
              columns={{ ...STREAM_COLUMN, ...COUNTS }}
              onOpen={openStream}
            />
          </>
        )}
      </Answered>
    </Dialog>
  )
}

export function Details() {
  const { value } = opened
  if (!value) return null
  return 'stream' in value ? (
    <StreamDetail stream={value.stream} />
  ) : (
    <SupporterDetail supporter={value.supporter} />
  )
}
