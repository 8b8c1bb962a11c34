import type { BattleEvents } from './features/battle.ts'
import type { BossEvents } from './features/boss.ts'
import type { ChoosePathEvents } from './features/choose-path.ts'
import type { CountersEvents } from './features/counters.ts'
import type { CreatorEvents } from './features/creator.ts'
import type { EngagementEvents } from './features/engagement.ts'
import type { InteractionsEvents } from './features/interactions.ts'
import type { PlacementEvents } from './features/placement.ts'
import type { PlatformEvents } from './features/platforms.ts'
import type { RanksEvents } from './features/ranks.ts'
import type { SettingsEvents } from './features/settings.ts'
import type { SocialsEvents } from './features/socials.ts'
import type { SpotifyEvents } from './features/spotify.ts'
import type { TimerEvents } from './features/timer.ts'
import type { TtsEvents } from './features/tts.ts'

/** Every event the server pushes to pages, one line a feature. Pages send none, and anybody may listen. */
// biome-ignore format: features add their lines side by side
export interface ServerToClientEvents extends
  BattleEvents,
  BossEvents,
  ChoosePathEvents,
  CountersEvents,
  CreatorEvents,
  EngagementEvents,
  InteractionsEvents,
  PlacementEvents,
  PlatformEvents,
  RanksEvents,
  SettingsEvents,
  SocialsEvents,
  SpotifyEvents,
  TimerEvents,
  TtsEvents {}

export type ServerEvent = keyof ServerToClientEvents

type ServerMessage = {
  [Event in ServerEvent]: [event: Event, ...payload: Parameters<ServerToClientEvents[Event]>]
}[ServerEvent]

/** Sends to every connected page. */
export type Broadcast = (...message: ServerMessage) => void
