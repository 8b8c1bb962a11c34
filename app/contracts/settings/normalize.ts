import { isRecord, type JsonRecord, recordOf } from '../readers.ts'
import { normalizeAnalytics } from './analytics.ts'
import { migrateGlassMode, normalizeBattleOverlayConfig } from './battle-overlay.ts'
import { normalizeChoosePathOverlay } from './choose-path-overlay.ts'
import { migrateControllerColorwaySchema } from './controller-colorway-migration.ts'
import { normalizeControllerOverlay } from './controller-overlay.ts'
import { normalizeCustomCommands } from './custom-commands.ts'
import { normalizeEventApi } from './event-api.ts'
import { readFollowReveal } from './follow-reveal.ts'
import { normalizeInteractionShowcaseOverlay } from './interaction-showcase-overlay.ts'
import { migrateLegacyOutboundChatCooldown, normalizeOutboundChat } from './outbound-chat.ts'
import { normalizeOverlayHost } from './overlay-host.ts'
import type { Settings } from './settings.ts'
import { normalizeSocialsOverlay } from './socials-overlay.ts'
import { normalizeSoundAlerts } from './sound-alerts.ts'
import { normalizeSoundEvents } from './sound-events.ts'
import { normalizeSoundLibrary } from './sound-library.ts'
import { normalizeSoundboard } from './soundboard.ts'
import { migrateSongRequestRoles } from './spotify.ts'
import { normalizeStreamInteractions } from './stream-interactions.ts'
import { normalizeStreamerCard } from './streamer-card.ts'
import { normalizeTimerOverlayConfig } from './timer-overlay.ts'
import { readTts } from './tts.ts'
import type { DropOptions } from './validation-error.ts'

type SectionNormalizer = (value: unknown, options: DropOptions, settings: JsonRecord) => unknown

/** Of a section that is made valid for its readers alone: the file keeps what it has, and later defaults reach it. */
interface ReadCheck {
  read(section: unknown): unknown
}

/**
 * Why a section passes as it is.
 * - `plain`: texts and switches that mean what they say.
 * - `page`: only its overlay draws from it, and has to make a window's unsaved draft valid as well.
 * - `feature`: what is missing, empty or odd there has a meaning, which the feature's own reader knows.
 */
type Unchecked = 'plain' | 'page' | 'feature'

/** What makes each section valid, in the order in which it happens; a later one may need an earlier. */
const SECTIONS: Record<keyof Settings, SectionNormalizer | ReadCheck | Unchecked> = {
  consent: 'plain',
  tiktokUsername: 'plain',
  tiktokSessionId: 'plain',
  tiktokTargetIdc: 'plain',
  tiktokSign: 'plain',
  port: 'feature',
  eventApi: normalizeEventApi,
  overlayHost: normalizeOverlayHost,
  diagnosticsReporting: 'plain',
  tiktokManagedFallback: 'plain',
  analytics: normalizeAnalytics,
  battle: 'feature',
  outboundChat: normalizeOutboundChat,
  twitch: 'plain',
  followThanks: 'feature',
  customCommands: (value, options) =>
    normalizeCustomCommands(value, { ...options, allowLegacyMessages: true }),
  soundEvents: normalizeSoundEvents,
  soundLibrary: normalizeSoundLibrary,
  soundboard: (value, options, settings) =>
    normalizeSoundboard(value, { ...options, soundIds: soundIds(settings) }),
  soundAlerts: (value, options, settings) =>
    normalizeSoundAlerts(value, { ...options, soundIds: soundIds(settings) }),
  streamInteractions: normalizeStreamInteractions,
  battleOverlay: { read: normalizeBattleOverlayConfig },
  chatBattle: 'feature',
  streamerCard: value => (isRecord(value) ? normalizeStreamerCard(value) : value),
  controllerOverlay: normalizeControllerOverlay,
  followReveal: { read: besideTheRest(readFollowReveal) },
  timerOverlay: { read: normalizeTimerOverlayConfig },
  bossOverlay: 'feature',
  choosePathOverlay: { read: besideTheRest(normalizeChoosePathOverlay) },
  giftOverlay: 'page',
  giftTrackerOverlay: 'page',
  topGiftOverlay: 'page',
  topGiftStreakOverlay: 'page',
  counterOverlay: 'page',
  winLossOverlay: 'page',
  goalOverlay: 'page',
  goalsOverlay: 'feature',
  leaderboardsOverlay: 'page',
  multichatOverlay: 'page',
  chatFeedOverlay: 'page',
  giftFeedOverlay: 'page',
  interactionShowcaseOverlay: normalizeInteractionShowcaseOverlay,
  socialsOverlay: normalizeSocialsOverlay,
  tts: { read: readTts },
  ttsOverlay: 'page',
  spotify: 'feature',
  spotifyOverlay: 'page',
  tiktokIdentity: 'plain',
  googleTts: 'plain',
  backendBaseUrl: 'plain',
  packDownloadHost: 'plain',
}

/** Keeps what a newer release has in the section. */
function besideTheRest(read: (section: unknown) => object) {
  return (section: unknown) => ({ ...recordOf(section), ...read(section) })
}

/** Null without a library: then nothing is known about any sound. */
function soundIds({ soundLibrary }: JsonRecord): Set<string> | null {
  return Array.isArray(soundLibrary) ? new Set(soundLibrary.map(({ id }) => id)) : null
}

const MIGRATIONS = [
  migrateLegacyOutboundChatCooldown,
  migrateControllerColorwaySchema,
  migrateGlassMode,
  migrateSongRequestRoles,
]

/**
 * Settings of an older release in today's form. Has to see a user's own settings before the defaults lie under
 * them, because those would pass for the new form.
 */
export function migrateSettings(settings: JsonRecord): JsonRecord {
  return MIGRATIONS.reduce((migrated, migrate) => migrate(migrated), settings)
}

/**
 * A copy in which every section that the file keeps valid is so. Bad records of the streamer's own lists are
 * refused with a validation error, or left out when the caller wants to hear of them.
 */
export function normalizeSettings(settings: JsonRecord, options: DropOptions = {}): JsonRecord {
  const normalized = { ...migrateSettings(settings) }
  for (const [name, check] of Object.entries(SECTIONS)) {
    if (typeof check === 'function' && name in normalized)
      normalized[name] = check(normalized[name], options, normalized)
  }
  return normalized
}

/** The sections that are made valid for readers alone. The defaults have to lie under them by now. */
export function readSections(settings: JsonRecord): JsonRecord {
  const sections = Object.entries(SECTIONS).flatMap(([name, check]) =>
    typeof check === 'object' ? [[name, check.read(settings[name])]] : [],
  )
  return Object.fromEntries(sections)
}
