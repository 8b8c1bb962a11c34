import type { DashboardModule } from '../../frame/module.ts'
import { CreatorPanel } from './creator-panel.tsx'
import { loadLibrary } from './saved/load.ts'
import { loading } from './saved/loading.ts'
import { flushChanges } from './saved/pending.ts'

export const creator: DashboardModule = {
  panels: { creator: CreatorPanel },
  settings: [{ flushAutosave: flushChanges }],
  onConnect() {
    if (loading.value.state === 'failed') void loadLibrary()
  },
}
