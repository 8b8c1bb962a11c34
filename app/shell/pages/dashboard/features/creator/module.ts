import type { DashboardModule } from '../../frame/module.ts'
import { CreatorPanel } from './creator-panel.tsx'
import { loading, loadLibrary } from './saved/load.ts'
import { flushChanges } from './saved/pending.ts'

export const creator: DashboardModule = {
  panels: { creator: CreatorPanel },
  settings: [{ flushAutosave: flushChanges }],
  onConnect() {
    if (loading.value.state === 'failed') loadLibrary()
  },
}
