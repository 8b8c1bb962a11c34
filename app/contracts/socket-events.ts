import type {
  ChatPayload,
  EngagementEvent,
  EngagementState,
  GiftPayload,
  SpotifyPublicState,
  TtsMessage,
} from './engagement.ts'
import type { Settings } from './settings/settings.ts'

/** What the platform connection tells the dashboard. `detail` is a diagnostic code. */
export interface PlatformStatus {
  platform: 'tiktok' | 'twitch'
  connected: boolean
  state: string
  detail: string | null
  receiving: boolean
}

/** One settings section as saved, keyed by its name. */
export type OverlayConfigUpdate = Partial<Settings>

/** Every event the server pushes to pages. Pages send none. */
export interface ServerToClientEvents {
  'engagement-event': (event: EngagementEvent) => void
  'engagement-state': (state: EngagementState) => void
  'multichat-message': (message: ChatPayload) => void
  'gift-alert': (gift: GiftPayload) => void
  'gift-streak': (gift: GiftPayload) => void
  'overlay-config-update': (update: OverlayConfigUpdate) => void
  'overlay-placement-test': (test: { overlayId: string; durationMs: number }) => void
  'platform-status': (status: PlatformStatus) => void
  'spotify-state': (state: SpotifyPublicState) => void
  'tts-message': (message: TtsMessage) => void
  'boss-state': (state: unknown) => void
  'boss-hit': (hit: { username: string; damage: number }) => void
  'boss-defeated': (boss: { level: number }) => void
  'choose-path-state': (state: unknown) => void
}

export type ServerEvent = keyof ServerToClientEvents
export type ServerEventPayload<Event extends ServerEvent> = Parameters<ServerToClientEvents[Event]>[0]
