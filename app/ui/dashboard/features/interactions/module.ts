import type { DashboardModule, SettingsHooks } from '../../frame/module.ts'
import { isArmed } from './output.ts'
import { showcaseCard } from './overlay-card.tsx'
import { KeystrokesPanel } from './panel.tsx'
import { handleExecutionStatus } from './presses.ts'
import { applyConfig, savesSettled } from './saving.ts'
import { isLoaded } from './state.ts'

const hooks: SettingsHooks = {
  prepareForSettingsReload: () => savesSettled().then(() => null),
  flushAutosave: savesSettled,
  applySettings({ streamInteractions }) {
    if (!isLoaded.value) isArmed.value = streamInteractions.armed
    applyConfig(streamInteractions)
  },
}

export const interactions: DashboardModule = {
  cards: [showcaseCard],
  sections: [{ place: 'chattools/keystrokes', View: KeystrokesPanel }],
  settings: [hooks],
  events: { 'stream-interaction-execution': handleExecutionStatus },
}
