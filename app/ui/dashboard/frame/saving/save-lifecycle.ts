import { toast } from '../../../shared/controls/toast.ts'
import { reasonOf } from '../../../shared/local-server.ts'
import { showUnsavedDraft } from '../../../shared/unsaved-draft.ts'
import type { DashboardModule } from '../module.ts'
import { navItems, TOOLS } from '../navigation.ts'
import { openPanel, selectTool } from '../shown.ts'

const REFUSAL_MS = 15_000

/** Everything that saves by itself is on disk. Whether a draft may be lost is for the streamer to say. */
type Flushed = true | { unsavedDraft: string }

/**
 * The page's half of a safe exit. The core process asks the page to flush before it closes the window; the page
 * takes no more input until that has succeeded, or until it is told to carry on.
 */
export interface SaveLifecycle {
  flush(): Promise<Flushed>
  resume(): void
}

/** Brings the feature into sight whose save was refused, and says why beside it. */
function showRefusal({ panels = {}, sections = [], cards = [] }: DashboardModule, error: unknown): void {
  const place = Object.keys(panels)[0] ?? sections[0]?.place ?? cards[0]?.panel
  const [panelId, toolName] = place?.split('/') ?? []
  const tool = TOOLS.find(({ name }) => name === toolName)
  const panel = navItems.find(item => item.panel === panelId)
  if (tool) selectTool(tool.name)
  if (panel) openPanel(panel.panel)
  const name = tool?.label ?? panel?.label ?? 'Settings'
  toast(`${name} could not be saved: ${reasonOf(error, 'Save failed')}`, 'error', REFUSAL_MS)
}

export function createSaveLifecycle(modules: readonly DashboardModule[]): SaveLifecycle {
  let pending: Promise<Flushed> | undefined
  let frozen: { wasInert: boolean; focused: Element | null } | undefined

  function resume(): void {
    if (!frozen) return
    const { wasInert, focused } = frozen
    frozen = undefined
    document.body.inert = wasInert
    // Whoever goes on editing goes on where they were.
    if (focused instanceof HTMLElement) focused.focus({ preventScroll: true })
  }

  async function saveAll(): Promise<Flushed> {
    const saves = await Promise.allSettled(
      modules.map(({ settings = [] }) => Promise.all(settings.map(hook => hook.flushAutosave?.()))),
    )
    const refused = saves.findIndex(save => save.status === 'rejected')
    if (refused >= 0) {
      resume()
      showRefusal(modules[refused]!, (saves[refused] as PromiseRejectedResult).reason)
      throw new Error('Settings save failed')
    }
    const unsavedDraft = showUnsavedDraft()
    return unsavedDraft === undefined || { unsavedDraft }
  }

  return {
    resume,
    flush() {
      frozen ??= { wasInert: document.body.inert, focused: document.activeElement }
      document.body.inert = true
      pending ??= saveAll().finally(() => {
        pending = undefined
      })
      return pending
    },
  }
}
