import { isRecord, type JsonRecord } from '../readers.ts'
import { normalizeAnalytics } from './analytics.ts'
import { migrateControllerColorwaySchema } from './controller-colorway-migration.ts'
import { normalizeControllerOverlay } from './controller-overlay.ts'
import { normalizeCustomCommands } from './custom-commands.ts'
import { normalizeEventApi } from './event-api.ts'
import { normalizeInteractionShowcaseOverlay } from './interaction-showcase-overlay.ts'
import { migrateLegacyOutboundChatCooldown, normalizeOutboundChat } from './outbound-chat.ts'
import { normalizeOverlayHost } from './overlay-host.ts'
import type { Settings } from './settings.ts'
import { normalizeSocialsOverlay } from './socials-overlay.ts'
import { normalizeSoundAlerts } from './sound-alerts.ts'
import { normalizeSoundEvents } from './sound-events.ts'
import { normalizeSoundLibrary } from './sound-library.ts'
import { normalizeSoundboard } from './soundboard.ts'
import { normalizeStreamInteractions } from './stream-interactions.ts'
import { normalizeStreamerCard } from './streamer-card.ts'
import type { DropOptions } from './validation-error.ts'

type SectionNormalizer = (value: unknown, options: DropOptions, settings: JsonRecord) => unknown

/** The sections that are kept in a valid form, in the order in which they are; a later one may need an earlier. */
const SECTIONS: Partial<Record<keyof Settings, SectionNormalizer>> = {
  analytics: normalizeAnalytics,
  streamerCard: value => (isRecord(value) ? normalizeStreamerCard(value) : value),
  controllerOverlay: normalizeControllerOverlay,
  outboundChat: normalizeOutboundChat,
  eventApi: normalizeEventApi,
  overlayHost: normalizeOverlayHost,
  customCommands: (value, options) =>
    normalizeCustomCommands(value, { ...options, allowLegacyMessages: true }),
  soundEvents: normalizeSoundEvents,
  soundLibrary: normalizeSoundLibrary,
  soundboard: (value, options, settings) =>
    normalizeSoundboard(value, { ...options, soundIds: soundIds(settings) }),
  soundAlerts: (value, options, settings) =>
    normalizeSoundAlerts(value, { ...options, soundIds: soundIds(settings) }),
  streamInteractions: normalizeStreamInteractions,
  interactionShowcaseOverlay: normalizeInteractionShowcaseOverlay,
  socialsOverlay: normalizeSocialsOverlay,
}

/** Null without a library: then nothing is known about any sound. */
function soundIds({ soundLibrary }: JsonRecord): Set<string> | null {
  return Array.isArray(soundLibrary) ? new Set(soundLibrary.map(({ id }) => id)) : null
}

/**
 * Settings of an older release in today's form. Has to see a user's own settings before the defaults lie under
 * them, because those would pass for the new form.
 */
export function migrateSettings(settings: JsonRecord): JsonRecord {
  return migrateControllerColorwaySchema(migrateLegacyOutboundChatCooldown(settings))
}

/**
 * A copy with every known section that it has in its valid form. Bad records of the streamer's own lists are
 * refused with a validation error, or left out when the caller wants to hear of them.
 */
export function normalizeSettings(settings: JsonRecord, options: DropOptions = {}): JsonRecord {
  const normalized = { ...migrateSettings(settings) }
  for (const [name, normalize] of Object.entries(SECTIONS)) {
    if (name in normalized) normalized[name] = normalize(normalized[name], options, normalized)
  }
  return normalized
}
