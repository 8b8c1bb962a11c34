import './editor.css'
import { useEffect, useRef, useState } from 'preact/hooks'
import type { CreatorOverlay } from '#contracts/features/creator.ts'
import { Button } from '../../../../shared/controls/button.tsx'
import { toast } from '../../../../shared/controls/toast.ts'
import { useUnsavedDraft } from '../../../../shared/unsaved-draft.ts'
import { confirmLeaving } from '../confirm-leaving.ts'
import { findEvent } from '../trigger/tables.ts'
import { ChatPreview } from './chat-bar.tsx'
import { createDraft } from './draft.ts'
import { Inspector } from './inspector/inspector.tsx'
import { LeftRail } from './layers-rail.tsx'
import { SaveDialog, SavedToast } from './save-dialog.tsx'
import { useShortcuts } from './shortcuts.ts'
import { Canvas } from './stage.tsx'
import { createTestRun } from './test-run.ts'
import { TopBar } from './top-bar.tsx'

/** The editor brings its own save dialog and saved toast. It is mounted anew for each design that is opened. */
export interface EditorProps {
  /** What it starts from; none for a new design, which the editor gives an id. Later changes of it are not read. */
  overlay?: CreatorOverlay
  /** Resolves once the server has stored it, and rejects with the reason otherwise. Must not remount the editor. */
  onSave(overlay: CreatorOverlay): Promise<unknown>
  /** Shows the library. */
  onBack(): void
}

export function Editor({ overlay, onSave, onBack }: EditorProps) {
  const [draft] = useState(() => createDraft(overlay))
  const [run] = useState(createTestRun)
  const [saveStep, setSaveStep] = useState<'asking' | 'saved'>()
  const surface = useRef<HTMLDivElement>(null)
  const { stack } = draft
  useShortcuts(stack, surface)
  useEffect(() => run.stop, [])
  useUnsavedDraft(draft.name.value, draft.isEdited.value)

  async function leave() {
    if (!draft.isEdited.value || (await confirmLeaving('overlay'))) onBack()
  }

  async function save(name: string, openLibrary: boolean) {
    await draft.save(name, onSave)
    setSaveStep('saved')
    if (!openLibrary) return
    toast(`Saved ${name}`, 'success')
    onBack()
  }

  const closeSave = () => setSaveStep(undefined)
  const phase = run.phase.value
  const saveLabel = draft.isStored.value ? 'Save changes' : 'Save overlay'
  return (
    <div class="creator-editor">
      <TopBar
        draft={draft}
        playing={phase !== 'idle'}
        onTest={() => run.play(stack.layers.value, draft.duration.value)}
        onBack={leave}
      />
      <div class="editor-columns">
        <LeftRail stack={stack} />
        <section class="stage-column" aria-label="Stage">
          <p class="hint">Live preview · 16:9 stream output</p>
          <Canvas stack={stack} phase={phase} surface={surface} />
          {saveStep === 'saved' && !draft.isEdited.value && (
            <SavedToast name={draft.name.value} onView={leave} onClose={closeSave} />
          )}
        </section>
        <Inspector stack={stack} eventTokens={findEvent(draft.trigger.value.event)?.tokens ?? []} />
        <footer class="editor-foot">
          <ChatPreview chat={draft.chat} />
          <Button kind="primary" title={saveLabel} onClick={() => setSaveStep('asking')}>
            {saveLabel}
          </Button>
        </footer>
      </div>
      {saveStep === 'asking' && (
        <SaveDialog
          defaultName={draft.name.value}
          isUpdate={draft.isStored.value}
          onCancel={closeSave}
          onSave={save}
        />
      )}
    </div>
  )
}
