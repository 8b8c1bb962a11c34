import { isRecord, type JsonRecord, readNumber } from '../readers.ts'
import { CONTROLLER_COLORWAY_SCHEMA_VERSION, CONTROLLER_TYPES } from './controller-overlay.ts'

/** The white colourway once had a grey shell and grey triggers. */
const LEGACY_WHITE_THEME_GROUPS = {
  shell: { hue: 220, saturation: 10, lightness: 95, intensity: 100 },
  bumpersTriggers: { hue: 220, saturation: 6, lightness: 90, intensity: 80 },
}
const TRUE_WHITE_THEME_GROUP = { hue: 0, saturation: 0, lightness: 100, intensity: 100 }

/**
 * Gives streamers who never touched the old white the true one. The version is stamped along with it, so whoever
 * picks the old grey by hand later keeps it.
 */
export function migrateControllerColorwaySchema(settings: JsonRecord): JsonRecord {
  const section = settings.controllerOverlay
  if (!isRecord(section)) return settings
  if ((readNumber(section.colorwaySchemaVersion) ?? 0) >= CONTROLLER_COLORWAY_SCHEMA_VERSION) return settings

  const migrated: JsonRecord = { ...section, colorwaySchemaVersion: CONTROLLER_COLORWAY_SCHEMA_VERSION }
  // Without a name the colours shown were those of white.
  const showsWhite = !('activeColorway' in section) || section.activeColorway === 'white'
  if (showsWhite && isRecord(section.themeGroups)) migrated.themeGroups = whiten(section.themeGroups)
  if (isRecord(section.colorwayPresets)) migrated.colorwayPresets = whitenPresets(section.colorwayPresets)
  return { ...settings, controllerOverlay: migrated }
}

function whitenPresets(presets: JsonRecord): JsonRecord {
  const migrated = { ...presets }
  for (const pad of CONTROLLER_TYPES) {
    const slots = presets[pad]
    if (isRecord(slots) && isRecord(slots.white)) migrated[pad] = { ...slots, white: whiten(slots.white) }
  }
  return migrated
}

function whiten(groups: JsonRecord): JsonRecord {
  const migrated = { ...groups }
  for (const [id, legacy] of Object.entries(LEGACY_WHITE_THEME_GROUPS)) {
    const group = groups[id]
    if (!isRecord(group) || group.mode === 'gradient') continue
    const untouched = Object.entries(legacy).every(([field, value]) => group[field] === value)
    if (untouched) migrated[id] = { ...group, ...TRUE_WHITE_THEME_GROUP }
  }
  return migrated
}
