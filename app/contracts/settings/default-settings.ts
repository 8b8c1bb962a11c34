import { analyticsDefaults } from './analytics.ts'
import { battleDefaults } from './battle.ts'
import { battleOverlayDefaults } from './battle-overlay.ts'
import { bossOverlayDefaults } from './boss-overlay.ts'
import { chatBattleDefaults } from './chat-battle.ts'
import { chatFeedOverlayDefaults } from './chat-feed-overlay.ts'
import { choosePathOverlayDefaults } from './choose-path-overlay.ts'
import { consentDefaults } from './consent.ts'
import { controllerOverlayDefaults } from './controller-overlay.ts'
import { counterOverlayDefaults } from './counter-overlay.ts'
import { customCommandsDefaults } from './custom-commands.ts'
import { eventApiDefaults } from './event-api.ts'
import { followRevealDefaults } from './follow-reveal.ts'
import { followThanksDefaults } from './follow-thanks.ts'
import { giftFeedOverlayDefaults } from './gift-feed-overlay.ts'
import { giftOverlayDefaults } from './gift-overlay.ts'
import { giftTrackerOverlayDefaults } from './gift-tracker-overlay.ts'
import { goalOverlayDefaults } from './goal-overlay.ts'
import { goalsOverlayDefaults } from './goals-overlay.ts'
import { interactionShowcaseOverlayDefaults } from './interaction-showcase-overlay.ts'
import { leaderboardsOverlayDefaults } from './leaderboards-overlay.ts'
import { multichatOverlayDefaults } from './multichat-overlay.ts'
import { outboundChatDefaults } from './outbound-chat.ts'
import { overlayHostDefaults } from './overlay-host.ts'
import type { Settings } from './settings.ts'
import { socialsOverlayDefaults } from './socials-overlay.ts'
import { soundAlertsDefaults } from './sound-alerts.ts'
import { soundEventsDefaults } from './sound-events.ts'
import { soundLibraryDefaults } from './sound-library.ts'
import { soundboardDefaults } from './soundboard.ts'
import { spotifyDefaults } from './spotify.ts'
import { spotifyOverlayDefaults } from './spotify-overlay.ts'
import { streamInteractionsDefaults } from './stream-interactions.ts'
import { streamerCardDefaults } from './streamer-card.ts'
import { tiktokSignDefaults } from './tiktok.ts'
import { timerOverlayDefaults } from './timer-overlay.ts'
import { topGiftOverlayDefaults } from './top-gift-overlay.ts'
import { topGiftStreakOverlayDefaults } from './top-gift-streak-overlay.ts'
import { ttsDefaults } from './tts.ts'
import { ttsOverlayDefaults } from './tts-overlay.ts'
import { twitchDefaults } from './twitch.ts'
import { winLossOverlayDefaults } from './win-loss-overlay.ts'

/** What a new settings file holds, in this order. `npm run defaults` writes it to `app/config`. */
export const defaultSettings: Settings = {
  consent: consentDefaults,
  tiktokUsername: '',
  tiktokSessionId: '',
  tiktokTargetIdc: '',
  tiktokSign: tiktokSignDefaults,
  port: 3000,
  eventApi: eventApiDefaults,
  overlayHost: overlayHostDefaults,
  diagnosticsReporting: true,
  tiktokManagedFallback: true,
  analytics: analyticsDefaults,
  battle: battleDefaults,
  outboundChat: outboundChatDefaults,
  twitch: twitchDefaults,
  followThanks: followThanksDefaults,
  customCommands: customCommandsDefaults,
  soundEvents: soundEventsDefaults,
  soundLibrary: soundLibraryDefaults,
  soundAlerts: soundAlertsDefaults,
  soundboard: soundboardDefaults,
  streamInteractions: streamInteractionsDefaults,
  battleOverlay: battleOverlayDefaults,
  chatBattle: chatBattleDefaults,
  streamerCard: streamerCardDefaults,
  controllerOverlay: controllerOverlayDefaults,
  followReveal: followRevealDefaults,
  timerOverlay: timerOverlayDefaults,
  bossOverlay: bossOverlayDefaults,
  choosePathOverlay: choosePathOverlayDefaults,
  giftOverlay: giftOverlayDefaults,
  giftTrackerOverlay: giftTrackerOverlayDefaults,
  topGiftOverlay: topGiftOverlayDefaults,
  topGiftStreakOverlay: topGiftStreakOverlayDefaults,
  counterOverlay: counterOverlayDefaults,
  winLossOverlay: winLossOverlayDefaults,
  goalOverlay: goalOverlayDefaults,
  goalsOverlay: goalsOverlayDefaults,
  leaderboardsOverlay: leaderboardsOverlayDefaults,
  multichatOverlay: multichatOverlayDefaults,
  chatFeedOverlay: chatFeedOverlayDefaults,
  giftFeedOverlay: giftFeedOverlayDefaults,
  interactionShowcaseOverlay: interactionShowcaseOverlayDefaults,
  socialsOverlay: socialsOverlayDefaults,
  tts: ttsDefaults,
  ttsOverlay: ttsOverlayDefaults,
  spotify: spotifyDefaults,
  spotifyOverlay: spotifyOverlayDefaults,
}
