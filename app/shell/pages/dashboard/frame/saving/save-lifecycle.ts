import type { SettingsHooks } from '../module.ts'

/**
 * The page's half of a safe exit. The core process asks the page to flush before it closes the window; the page
 * takes no more input until that has succeeded, or until it is told to carry on.
 */
export interface SaveLifecycle {
  flush(): Promise<true>
  resume(): void
}

export function createSaveLifecycle(hooks: readonly SettingsHooks[]): SaveLifecycle {
  let pending: Promise<true> | undefined
  let frozen: { wasInert: boolean } | undefined

  function resume(): void {
    if (frozen) document.body.inert = frozen.wasInert
    frozen = undefined
  }

  async function saveAll(): Promise<true> {
    const saves = await Promise.allSettled(hooks.map(hook => hook.flushAutosave?.()))
    if (saves.every(save => save.status === 'fulfilled')) return true
    resume()
    throw new Error('Settings save failed')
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
