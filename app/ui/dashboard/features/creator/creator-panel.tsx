import './creator-panel.css'
import { useEffect, useErrorBoundary, useLayoutEffect, useRef, useState } from 'preact/hooks'
import { type CreatorOverlay, isWebhookItem } from '#contracts/features/creator.ts'
import { EmptyState } from '../../../shared/controls/empty-state.tsx'
import { usePanel } from '../../frame/shown.ts'
import { Editor } from './editor/editor.tsx'
import { Library } from './library/library.tsx'
import { findItem, saveOverlayRecord } from './saved/items.ts'
import { loadLibrary } from './saved/load.ts'
import { loading } from './saved/loading.ts'
import { discardChange, nameOf } from './saved/pending.ts'
import { WebhookEditor } from './webhook/webhook-editor.tsx'

function App() {
  const [isEditing, setIsEditing] = useState(false)
  const [currentId, setCurrentId] = useState<string>()
  const root = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => root.current?.closest('.panel')?.scrollTo(0, 0), [isEditing])

  /** Without an id, a new design. */
  function open(id?: string) {
    setCurrentId(id)
    setIsEditing(true)
  }

  async function save(overlay: CreatorOverlay) {
    await saveOverlayRecord(overlay)
    // A rename that had failed is overtaken by the name of this save.
    discardChange(overlay.id)
    setCurrentId(overlay.id)
  }

  function view() {
    if (!isEditing) return <Library currentId={currentId} onOpen={open} />
    const item = findItem(currentId)
    const back = () => setIsEditing(false)
    if (item && isWebhookItem(item)) return <WebhookEditor item={item} onBack={back} />
    return <Editor overlay={item && { ...item, name: nameOf(item) }} onSave={save} onBack={back} />
  }

  return (
    <div
      ref={root}
      id="creator-overlay-builder-root"
      class="creator-panel"
      data-creator-overlay-builder-mounted="1"
    >
      {view()}
    </div>
  )
}

/** Until its first visit the builder draws nothing and asks for nothing. After it, it stays, with its open design. */
export function CreatorPanel() {
  const { shown, visits } = usePanel()
  const [error, drawAgain] = useErrorBoundary(error =>
    console.error('The builder could not be drawn:', error),
  )
  useEffect(() => {
    if (shown) void loadLibrary()
  }, [shown, visits])

  if (error) return <EmptyState state="failed" title="Creator builder failed to load" onRetry={drawAgain} />
  return loading.value.state === 'unasked' ? null : <App />
}
