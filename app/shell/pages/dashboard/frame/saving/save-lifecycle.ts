import { showUnsavedDraft } from '../../../shared/unsaved-draft.ts'
import type { SettingsHooks } from '../module.ts'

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

export function createSaveLifecycle(hooks: readonly SettingsHooks[]): SaveLifecycle {
  let pending: Promise<Flushed> | undefined
  let frozen: { wasInert: boolean } | undefined

  function resume(): void {
    if (frozen) document.body.inert = frozen.wasInert
    frozen = undefined
  }

  async function saveAll(): Promise<Flushed> {
    const saves = await Promise.allSettled(hooks.map(hook => hook.flushAutosave?.()))
    if (saves.some(save => save.status === 'rejected')) {
      resume()
      throw new Error('Settings save failed')
    }
    const unsavedDraft = showUnsavedDraft()
    return unsavedDraft === undefined || { unsavedDraft }
  }

  return {
    resume,
    flush() {
      frozen ??= { wasInert: document.body.inert }
      document.body.inert = true
      pending ??= saveAll().finally(() => {
        pending = undefined
      })
      return pending
    },
  }
}
