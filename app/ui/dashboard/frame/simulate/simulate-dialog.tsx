import './simulate-dialog.css'
import { useLayoutEffect, useRef, useState } from 'preact/hooks'
import { Button } from '../../../shared/controls/button.tsx'
import { Dialog } from '../../../shared/controls/dialog.tsx'
import { CATALOG, type CatalogId, type SimulateItem, type SimulateResult } from './catalog.ts'
import { type SendHooks, send } from './send.ts'

export interface SimulateOptions extends SendHooks {
  title?: string
  hint?: string
  /** The events that matter here, shown first. All unless given. */
  lead?: readonly CatalogId[]
  /** Shown after the lead. */
  extras?: readonly SimulateItem[]
  /** False leaves the other events out; otherwise they wait behind a button. */
  showAll?: boolean
}

const ALL = Object.keys(CATALOG) as CatalogId[]

function Choices({ items, onPick }: { items: readonly SimulateItem[]; onPick(item: SimulateItem): void }) {
  return (
    <div class="simulate-choices">
      {items.map((item, index) => (
        <button type="button" class="button" key={index} onClick={() => onPick(item)}>
          <i aria-hidden="true">{item.icon}</i>
          <strong>{item.label}</strong>
          <span class="hint">{item.hint}</span>
        </button>
      ))}
    </div>
  )
}

/** Lets the streamer fire a made-up event. Open for as long as it is drawn. */
export function SimulateDialog({
  title = 'What do you want to try?',
  hint = 'Pick one. It is sent like a real event, and the numbers go back within 5 seconds.',
  lead = ALL,
  extras = [],
  showAll = true,
  onClose,
  ...hooks
}: SimulateOptions & { onClose(): void }) {
  const [result, setResult] = useState<SimulateResult>({ text: 'Pick something above.' })
  const [showsOthers, setShowsOthers] = useState(false)
  const others = showAll ? ALL.filter(id => !lead.includes(id)).map(id => CATALOG[id]) : []

  // The button that had the focus is gone.
  const more = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => more.current?.querySelector('button')?.focus(), [showsOthers])

  async function pick(item: SimulateItem): Promise<void> {
    setResult({ text: 'Trying it...' })
    setResult(await send(item, hooks))
  }

  const footer = (
    <>
      <p class={`simulate-result ${result.tone ?? ''}`} role="status">
        {result.text}
      </p>
      <Button kind="primary" onClick={onClose}>
        Done
      </Button>
    </>
  )
  return (
    <Dialog
      class="simulate"
      name="Simulate an event"
      title={title}
      text={hint}
      footer={footer}
      onClose={onClose}
    >
      <Choices items={[...lead.map(id => CATALOG[id]), ...extras]} onPick={pick} />
      {showsOthers && (
        <div class="simulate-others" ref={more}>
          <Choices items={others} onPick={pick} />
        </div>
      )}
      {!showsOthers && others.length > 0 && (
        <Button kind="quiet" icon="down" onClick={() => setShowsOthers(true)}>
          Show all events
        </Button>
      )}
    </Dialog>
  )
}
