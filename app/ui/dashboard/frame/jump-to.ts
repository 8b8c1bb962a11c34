import type { PanelId, ToolName } from './navigation.ts'
import { openPanel, selectTool } from './shown.ts'

interface Destination {
  panel: PanelId
  tool?: ToolName
  /** Ids: what is scrolled to the top, and what gets the focus. */
  card: string
  focus: string
}

/** Leads from a card to its counterpart in another panel. */
export function jumpTo({ panel, tool, card, focus }: Destination): void {
  if (tool) selectTool(tool)
  openPanel(panel)
  // Until the panel is drawn, nothing in it can scroll or take the focus.
  requestAnimationFrame(() => {
    const behavior = matchMedia('(prefers-reduced-motion: reduce)').matches ? 'instant' : 'smooth'
    document.getElementById(card)?.scrollIntoView({ behavior, block: 'start' })
    document.getElementById(focus)?.focus({ preventScroll: true })
  })
}
