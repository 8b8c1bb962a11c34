import { toast } from '../../../shared/controls/toast.ts'
import type { SettingsHooks } from '../module.ts'
import { readSettings } from './loaded-settings.ts'

/**
 * Reads the settings once and hands them to every module. Each module saves its pending edits first and says
 * which revision may be overwritten, so a load never wins over what the streamer types meanwhile.
 */
export async function handOutSettings(hooks: readonly SettingsHooks[]): Promise<void> {
  const revisions = await Promise.all(hooks.map(hook => hook.prepareForSettingsReload?.()))
  const settings = await readSettings()
  for (const [index, hook] of hooks.entries()) {
    hook.applySettings?.(settings, { expectedRevision: revisions[index] })
  }
}

/** The same, where nobody waits to hear of a failure. */
export function loadSettings(hooks: readonly SettingsHooks[]): Promise<void> {
  return handOutSettings(hooks).catch(() => toast('Could not load settings', 'error'))
}
