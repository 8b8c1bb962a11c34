import { signal } from '@preact/signals'
import type { PageSettings } from '../../../../../contracts/features/settings.ts'
import { toast } from '../../../shared/controls/toast.ts'
import { ask } from '../../../shared/local-server.ts'
import type { SettingsHooks } from '../module.ts'

/** As they were last read, for whatever only shows a setting. To edit one, see `bindSettings`. */
export const loadedSettings = signal<PageSettings | null>(null)

/**
 * Reads the settings once and hands them to every module. Each module saves its pending edits first and says
 * which revision may be overwritten, so a load never wins over what the streamer types meanwhile.
 */
export async function loadSettings(hooks: readonly SettingsHooks[]): Promise<void> {
  try {
    const revisions = await Promise.all(hooks.map(hook => hook.prepareForSettingsReload?.()))
    const settings = await ask('GET /settings')
    loadedSettings.value = settings
    for (const [index, hook] of hooks.entries()) {
      hook.applySettings?.(settings, { expectedRevision: revisions[index] })
    }
  } catch {
    toast('Could not load settings', 'error')
  }
}
