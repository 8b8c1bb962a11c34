import type { SpotifyPublicState } from '../contracts/engagement.ts'
import type { Settings } from '../contracts/settings/settings.ts'
import type { Catalog } from '../core/catalog/store.ts'
import type { Engagement } from '../core/engagement/index.ts'
import type { SettingsStore } from '../core/settings/store.ts'

/**
 * What the local server needs of each engine. The optional ones are not part of this build yet; whatever depends
 * on them is left out until they join in `app/server/index`.
 */
export interface ServerEngines {
  settings: SettingsStore
  engagement: Engagement
  catalog: Catalog
  /** Asks the platform which gifts the room of this streamer offers. */
  fetchAvailableGifts(username: string): Promise<unknown>
  analytics?: {
    init(readSettings: () => Settings, options: Pick<ShellServices, 'encodeAnalyticsThumbnail'>): void
    close(): void
  }
  tiktok?: { connect(options: TikTokConnectOptions): void }
  boss?: {
    start(): void
    configure(): void
    getState(): unknown
  }
  choosePath?: {
    getState(): unknown
    emitState(): void
    resetSession(): void
  }
  spotify?: {
    startPolling(): void
    getPublicState(): SpotifyPublicState
  }
  timer?: {
    configure(): void
    getState(): { running: boolean; remainingMs: number }
  }
  counters?: { configure(): void }
}

/** What takes a browser window to do. Absent while the server runs without the desktop shell. */
export interface ShellServices {
  encodeAnalyticsThumbnail?: (image: Uint8Array) => Promise<Uint8Array>
  /** Types one line into the streamer's own live page. */
  sendTikTokChat?: (line: { message: string; username: string; roomId: string }) => Promise<object>
  /** A hidden live page that reports the frames it receives. */
  createTikTokPageSource?: (options: { lowPriority: boolean }) => NodeJS.EventEmitter
}

export interface TikTokConnectOptions
  extends Pick<ShellServices, 'sendTikTokChat' | 'createTikTokPageSource'> {
  machineId: string | null
}
