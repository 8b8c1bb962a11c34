import type { PageSettings } from '../../../../contracts/features/settings.ts'
import type { ServerToClientEvents } from '../../../../contracts/socket-events.ts'

export interface SettingsLoad {
  /** What the module's autosave answered before the load; see `canHydrate`. */
  expectedRevision?: number | null
}

/** What the frame does for a feature of the dashboard. Each takes what it needs. */
export interface DashboardModule {
  /** Saves pending edits before settings are loaded over them. */
  prepareForSettingsReload?(): Promise<number | null>
  applySettings?(settings: PageSettings, load: SettingsLoad): void
  /** Settles once every edit is on disk; the window stays open until then. */
  flushAutosave?(): Promise<void>
  /** What the module wants to hear from the local server. */
  events?: Partial<ServerToClientEvents>
}
