import { choice, clamp, isRecord, type JsonRecord, recordOf, textOf } from '../readers.ts'

const GLASS_MODES = ['off', 'dim', 'glass'] as const
const POSITIONS = ['left', 'right', 'center'] as const
const MOTIONS = ['full', 'low', 'off'] as const

export interface BattleOverlaySettings {
  enabled: boolean
  font: string
  theme: string
  glassMode: (typeof GLASS_MODES)[number]
  position: (typeof POSITIONS)[number]
  overlayHeight: number
  columnWidth: number
  feedRows: number
  showHeader: boolean
  showChampionStats: boolean
  motion: (typeof MOTIONS)[number]
}

export const battleOverlayDefaults: BattleOverlaySettings = {
  enabled: true,
  font: 'nunito',
  theme: 'zintra',
  glassMode: 'dim',
  position: 'right',
  overlayHeight: 640,
  columnWidth: 1000,
  feedRows: 7,
  showHeader: true,
  showChampionStats: true,
  motion: 'full',
}

/**
 * Takes the whole section: a partial change has to be laid over the stored one first, or everything that it leaves
 * out falls back.
 */
export function normalizeBattleOverlayConfig(value: unknown): BattleOverlaySettings {
  const defaults = battleOverlayDefaults
  const input = recordOf(value)
  return {
    enabled: input.enabled !== false,
    font: textOf(input.font).slice(0, 80) || 'fredoka',
    theme: textOf(input.theme).slice(0, 40) || defaults.theme,
    glassMode: choice(input.glassMode, GLASS_MODES, defaults.glassMode),
    position: choice(input.position, POSITIONS, defaults.position),
    overlayHeight: clamp(input.overlayHeight, 420, 960, defaults.overlayHeight),
    columnWidth: clamp(input.columnWidth, 900, 1024, defaults.columnWidth),
    feedRows: clamp(input.feedRows, 4, 10, defaults.feedRows),
    showHeader: input.showHeader !== false,
    showChampionStats: input.showChampionStats !== false,
    motion: choice(input.motion, MOTIONS, defaults.motion),
  }
}

/** The glass mode was once called `glass`. */
export function migrateGlassMode(settings: JsonRecord): JsonRecord {
  const { battleOverlay } = settings
  if (!isRecord(battleOverlay) || !battleOverlay.glass || battleOverlay.glassMode) return settings
  return { ...settings, battleOverlay: { ...battleOverlay, glassMode: battleOverlay.glass } }
}
