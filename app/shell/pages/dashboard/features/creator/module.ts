import type { DashboardModule } from '../../frame/module.ts'
import { openPanel } from '../../frame/shown.ts'
import { CreatorPanel } from './creator-panel.tsx'
import { openDraft } from './editor/draft.ts'
import { loadLibrary } from './saved/load.ts'
import { loading } from './saved/loading.ts'
import { flushChanges } from './saved/pending.ts'

function showUnsavedDraft(): string | undefined {
  const draft = openDraft.value
  if (!draft?.isEdited.value) return undefined
  openPanel('creator')
  return draft.name.value
}

export const creator: DashboardModule = {
  panels: { creator: CreatorPanel },
  settings: [{ flushAutosave: flushChanges, showUnsavedDraft }],
  onConnect() {
    if (loading.value.state === 'failed') loadLibrary()
  },
}
