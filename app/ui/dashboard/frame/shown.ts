import { signal } from '@preact/signals'
import { createContext } from 'preact'
import { useContext } from 'preact/hooks'
import { type PanelId, TOOLS, type ToolName } from './navigation.ts'
import { recall, remember } from './remembered.ts'

const REMEMBERED_TOOL = 'zintra.streamTools.activeTab'

/** A new object at every visit, also at one to the panel that is open. */
export const opened = signal<{ panel: PanelId; visits: Partial<Record<PanelId, number>> }>({
  panel: 'home',
  visits: {},
})

export const activeTool = signal<ToolName>(
  (TOOLS.find(tool => tool.name === recall(REMEMBERED_TOOL)) ?? TOOLS[0]).name,
)

export function openPanel(panel: PanelId): void {
  const { visits } = opened.value
  opened.value = { panel, visits: { ...visits, [panel]: (visits[panel] ?? 0) + 1 } }
}

export function selectTool(name: ToolName): void {
  activeTool.value = name
  remember(REMEMBERED_TOOL, name)
}

export const PanelState = createContext({ shown: true, visits: 0 })

/**
 * Of the panel or tab that a component stands in: whether it is in sight, and how often its button in the sidebar
 * was pressed. Every panel is on the page from the start, so whatever polls, plays or previews waits for `shown`.
 */
export const usePanel = () => useContext(PanelState)
