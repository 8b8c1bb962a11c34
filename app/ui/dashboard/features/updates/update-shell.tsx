import { isUpdating } from '#contracts/features/updates.ts'
import { Button } from '../../../shared/controls/button.tsx'
import { Dialog } from '../../../shared/controls/dialog.tsx'
import { isPutOff, status, updateLater, updateNow } from './status.ts'

const FRAME = { class: 'update-shell', size: 'small', kicker: 'Zintra update' } as const

function Offer({ text }: { text: string }) {
  // "Later" has the focus: the offer comes unasked, and a key meant for something else must not end a show.
  const buttons = (
    <>
      <Button autofocus onClick={updateLater}>
        Later
      </Button>
      <Button kind="primary" onClick={updateNow}>
        Update
      </Button>
    </>
  )
  return (
    <Dialog
      {...FRAME}
      isQuestion
      title="Update available"
      text={text}
      footer={buttons}
      onClose={updateLater}
    />
  )
}

function Progress(props: { title: string; text: string; percent: number; meta: string }) {
  return (
    <Dialog {...FRAME} title={props.title} text={props.text}>
      <progress max={100} value={props.percent} aria-label={props.title} />
      <p class="hint">{props.meta}</p>
    </Dialog>
  )
}

/** Offers an update, and covers the dashboard while it is under way. */
export function UpdateShell() {
  const { state, message, downloadPercent, canRestart } = status.value
  // An install that was held back asks the streamer to save, so it must let them at the dashboard.
  if (state === 'available' || canRestart) {
    return isPutOff() ? null : <Offer text={canRestart ? message : 'A new Zintra update is ready.'} />
  }
  if (state === 'downloading') {
    const meta = downloadPercent === null ? '' : `${downloadPercent}%`
    return <Progress title="Updating Zintra" text={message} percent={downloadPercent ?? 0} meta={meta} />
  }
  if (!isUpdating(state)) return null
  return (
    <Progress
      title="Finishing update"
      text="Zintra will relaunch automatically."
      percent={100}
      meta="Zintra will close briefly and reopen automatically."
    />
  )
}
