import type { ConsentRecord } from '../bridge.ts'
import type { AnalyticsSettings } from './analytics.ts'
import type { BattleSettings } from './battle.ts'
import type { BattleOverlaySettings } from './battle-overlay.ts'
import type { BossOverlaySettings } from './boss-overlay.ts'
import type { ChatBattleSettings } from './chat-battle.ts'
import type { ChatFeedOverlaySettings } from './chat-feed-overlay.ts'
import type { ChoosePathOverlaySettings } from './choose-path-overlay.ts'
import type { ControllerOverlaySettings } from './controller-overlay.ts'
import type { CounterOverlaySettings } from './counter-overlay.ts'
import type { CustomCommand } from './custom-commands.ts'
import type { EventApiSettings } from './event-api.ts'
import type { FollowRevealSettings } from './follow-reveal.ts'
import type { FollowThanksSettings } from './follow-thanks.ts'
import type { GiftFeedOverlaySettings } from './gift-feed-overlay.ts'
import type { GiftOverlaySettings } from './gift-overlay.ts'
import type { GiftTrackerOverlaySettings } from './gift-tracker-overlay.ts'
import type { GoalOverlaySettings } from './goal-overlay.ts'
import type { GoalsOverlaySettings } from './goals-overlay.ts'
import type { InteractionShowcaseOverlaySettings } from './interaction-showcase-overlay.ts'
import type { LeaderboardsOverlaySettings } from './leaderboards-overlay.ts'
import type { MultichatOverlaySettings } from './multichat-overlay.ts'
import type { OutboundChatSettings } from './outbound-chat.ts'
import type { OverlayHostSettings } from './overlay-host.ts'
import type { SocialsOverlaySettings } from './socials-overlay.ts'
import type { SoundAlertsSettings } from './sound-alerts.ts'
import type { SoundEventsSettings } from './sound-events.ts'
import type { SoundLibraryEntry } from './sound-library.ts'
import type { SoundboardSettings } from './soundboard.ts'
import type { SpotifySettings } from './spotify.ts'
import type { SpotifyOverlaySettings } from './spotify-overlay.ts'
import type { StreamInteractionsSettings } from './stream-interactions.ts'
import type { StreamerCardSettings } from './streamer-card.ts'
import type { TikTokIdentity, TikTokSignSettings } from './tiktok.ts'
import type { TimerOverlaySettings } from './timer-overlay.ts'
import type { TopGiftOverlaySettings } from './top-gift-overlay.ts'
import type { TopGiftStreakOverlaySettings } from './top-gift-streak-overlay.ts'
import type { TtsSettings } from './tts.ts'
import type { TtsOverlaySettings } from './tts-overlay.ts'
import type { TwitchSettings } from './twitch.ts'
import type { WinLossOverlaySettings } from './win-loss-overlay.ts'

/** Everything the streamer can set, one section a feature, in the order of the settings file. */
export interface Settings {
  consent: ConsentRecord
  tiktokUsername: string
  /** The cookie of the streamer's own sign-in. Secret: it never leaves the core process. */
  tiktokSessionId: string
  /** The data centre that the session cookie belongs to. */
  tiktokTargetIdc: string
  tiktokSign: TikTokSignSettings
  port: number
  eventApi: EventApiSettings
  overlayHost: OverlayHostSettings
  diagnosticsReporting: boolean
  tiktokManagedFallback: boolean
  analytics: AnalyticsSettings
  battle: BattleSettings
  outboundChat: OutboundChatSettings
  twitch: TwitchSettings
  followThanks: FollowThanksSettings
  customCommands: CustomCommand[]
  soundEvents: SoundEventsSettings
  soundLibrary: SoundLibraryEntry[]
  soundAlerts: SoundAlertsSettings
  soundboard: SoundboardSettings
  streamInteractions: StreamInteractionsSettings
  battleOverlay: BattleOverlaySettings
  chatBattle: ChatBattleSettings
  streamerCard: StreamerCardSettings
  controllerOverlay: ControllerOverlaySettings
  followReveal: FollowRevealSettings
  timerOverlay: TimerOverlaySettings
  bossOverlay: BossOverlaySettings
  choosePathOverlay: ChoosePathOverlaySettings
  giftOverlay: GiftOverlaySettings
  giftTrackerOverlay: GiftTrackerOverlaySettings
  topGiftOverlay: TopGiftOverlaySettings
  topGiftStreakOverlay: TopGiftStreakOverlaySettings
  counterOverlay: CounterOverlaySettings
  winLossOverlay: WinLossOverlaySettings
  goalOverlay: GoalOverlaySettings
  goalsOverlay: GoalsOverlaySettings
  leaderboardsOverlay: LeaderboardsOverlaySettings
  multichatOverlay: MultichatOverlaySettings
  chatFeedOverlay: ChatFeedOverlaySettings
  giftFeedOverlay: GiftFeedOverlaySettings
  interactionShowcaseOverlay: InteractionShowcaseOverlaySettings
  socialsOverlay: SocialsOverlaySettings
  tts: TtsSettings
  ttsOverlay: TtsOverlaySettings
  spotify: SpotifySettings
  spotifyOverlay: SpotifyOverlaySettings

  /** Absent until the first sign-in, null after signing out. */
  tiktokIdentity?: TikTokIdentity | null
  /** Secret. No key ships with us: until the streamer has one, local voices stand in for Google's. */
  googleTts?: { apiKey: string } | null
  /** Read in development builds only. */
  backendBaseUrl?: string
  /** The one host that media packs may come from, with its port if it has one. The maker's unless given. */
  packDownloadHost?: string
}

/** A partial change. Objects merge key by key; lists and single values replace what was there; null clears. */
export type SettingsPatch = PatchOf<Settings>

type PatchOf<T> = T extends readonly unknown[]
  ? T
  : T extends object
    ? { [Key in keyof T]?: PatchOf<T[Key]> | null }
    : T
