import type { ComponentChildren } from 'preact'
import { MAX_SCREEN_COUNT, type ScreenWithUrl } from '#contracts/features/creator.ts'
import { Button } from '../../../../shared/controls/button.tsx'
import { confirmAction } from '../../../../shared/controls/dialog.tsx'
import { InlineName } from '../name-input.tsx'
import { findItem } from '../saved/items.ts'
import { useAttempt } from '../saved/problem.tsx'
import { deleteScreen, renameScreen, screens } from '../saved/screens.ts'
import { counted } from './texts.ts'
import { UrlRow } from './url-row.tsx'

function ScreenCard({ screen, onDeleted }: { screen: ScreenWithUrl; onDeleted(): void }) {
  const { attempt, problem } = useAttempt()

  async function askToDelete() {
    const isSure = await confirmAction({
      title: 'Delete this Screen?',
      text: `"${screen.name}" and its address will be gone. Its overlays stay in your library.`,
      action: 'Delete Screen',
      danger: true,
    })
    if (isSure) void attempt(() => deleteScreen(screen.id).then(onDeleted))
  }

  return (
    <article class="screen-card" aria-label={screen.name}>
      <header>
        <InlineName
          label="Screen name"
          name={screen.name}
          fallback="Untitled screen"
          onRename={name => attempt(() => renameScreen(screen.id, name))}
        />
        <span class="hint">{counted(screen.assignedOverlayIds.filter(findItem).length, 'overlay')}</span>
        <Button small kind="quiet" onClick={askToDelete}>
          Delete
        </Button>
      </header>
      <UrlRow url={screen.url} />
      {problem}
    </article>
  )
}

interface ScreensPanelProps {
  isCreating: boolean
  /** Why the last new Screen or webhook was not made. */
  createMessage: ComponentChildren
  onCreate(): void
  onDeleted(): void
}

export function ScreensPanel({ isCreating, createMessage, onCreate, onDeleted }: ScreensPanelProps) {
  const isFull = screens.value.length >= MAX_SCREEN_COUNT
  return (
    <section class="card stack screens-panel">
      <header>
        <div>
          <h2>Screen Directory</h2>
          <p class="soft">
            {isFull
              ? 'You have all 4 Screens. Delete one to make a new one.'
              : 'Assign overlays to Screens and copy their URLs here.'}
          </p>
        </div>
        <Button
          kind="primary"
          icon="add"
          title={isFull ? 'You can have up to 4 Screens.' : 'Create a new Screen'}
          disabled={isFull}
          busy={isCreating}
          once
          onClick={onCreate}
        >
          New screen
        </Button>
      </header>
      {createMessage}
      <div class="screen-list">
        {screens.value.length === 0 && <p class="hint">No screens yet.</p>}
        {screens.value.map(screen => (
          <ScreenCard key={screen.id} screen={screen} onDeleted={onDeleted} />
        ))}
      </div>
      {screens.value.length > 0 && (
        <p class="hint">
          Add a Screen to your broadcasting software as a browser source as large as your scene. An upright
          one shows the 16:9 stage across its middle. "Test" on a card plays it there, and counts like a real
          event until you reset the session.
        </p>
      )}
    </section>
  )
}
