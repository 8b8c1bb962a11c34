import { signal } from '@preact/signals'
import type { OverlayConfigUpdate, PageSettings } from '#contracts/features/settings.ts'
import { ask } from '../../../shared/local-server.ts'

/** As they were last read or pushed, for whatever only shows a setting. To edit one, see `bindSettings`. */
export const loadedSettings = signal<PageSettings | null>(null)

/** For each read under way, what was pushed since it was sent: its answer may be older than that. */
const overtaking = new Set<OverlayConfigUpdate>()

export function takeConfigUpdate(update: OverlayConfigUpdate): void {
  for (const pushed of overtaking) Object.assign(pushed, update)
  if (loadedSettings.value) loadedSettings.value = { ...loadedSettings.value, ...update }
}

export async function readSettings(): Promise<PageSettings> {
  const pushed: OverlayConfigUpdate = {}
  overtaking.add(pushed)
  try {
    const settings = { ...(await ask('GET /settings')), ...pushed }
    loadedSettings.value = settings
    return settings
  } finally {
    overtaking.delete(pushed)
  }
}

/** Brings `loadedSettings` up to date, and troubles nobody when it can't. */
export async function refreshSettings(): Promise<void> {
  await readSettings().catch(error => console.warn('The page keeps the settings that it has:', error))
}
