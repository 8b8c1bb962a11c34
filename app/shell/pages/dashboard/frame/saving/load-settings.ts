import { toast } from '../../../shared/controls/toast.ts'
import { ask } from '../../../shared/local-server.ts'
import type { DashboardModule } from '../module.ts'

/**
 * Reads the settings once and hands them to every module. Each module saves its pending edits first and says
 * which revision may be overwritten, so a load never wins over what the streamer types meanwhile.
 */
export async function loadSettings(modules: readonly DashboardModule[]): Promise<void> {
  try {
    const revisions = await Promise.all(modules.map(module => module.prepareForSettingsReload?.()))
    const settings = await ask('GET /settings')
    for (const [index, module] of modules.entries()) {
      module.applySettings?.(settings, { expectedRevision: revisions[index] })
    }
  } catch {
    toast('Could not load settings', 'error')
  }
}
