import { choice, clampInteger, hex, type JsonRecord } from '../readers.ts'

export const STREAMER_CARD_SKINS = [
  'classic',
  'sleek',
  'neon',
  'pro',
  'esports',
  'simple',
  'zintra',
  'foil',
  'boost',
  'arcade',
] as const
/** Empty: the skin's own corners. */
const STREAMER_CARD_CORNERS = ['', 'square', 'soft', 'round', 'pill'] as const
export const STREAMER_CARD_MODES = [
  'mode1v1',
  'mode2v2',
  'mode3v3',
  'modeHoops',
  'modeRumble',
  'modeDropshot',
  'modeSnowday',
  'modeTournament',
  'modeQuads',
  'modeHeatseeker',
] as const
export const RANK_PLATFORMS = ['epic', 'steam', 'xbl', 'psn', 'switch'] as const

export interface RankLookup {
  platform: (typeof RANK_PLATFORMS)[number]
  username: string
}

export type RankMode = (typeof STREAMER_CARD_MODES)[number]
export type StreamerCardSkin = (typeof STREAMER_CARD_SKINS)[number]

export interface StreamerCardColors {
  /** `rank` follows the colour of the rank; empty leaves it to the skin. */
  skinAccent: string
  skinBg: string
  /** Per cent. */
  skinBgOpacity: number
}

export interface StreamerCardSettings extends StreamerCardColors {
  enabled: boolean
  skin: StreamerCardSkin
  skinCorners: (typeof STREAMER_CARD_CORNERS)[number]
  /** Per cent. */
  skinGlow: number
  mode: RankMode
  font: string
  /** Per cent. */
  nameScale: number
  /** Never on together with `showCompactPeak`. */
  showPeakAsMmr: boolean
  showCompactPeak: boolean
  /** Whose rank the card shows. */
  lookup: RankLookup
}

export const streamerCardDefaults: StreamerCardSettings = {
  enabled: true,
  skin: 'classic',
  skinAccent: '',
  skinBg: '',
  skinBgOpacity: 90,
  skinGlow: 60,
  skinCorners: '',
  mode: 'mode2v2',
  font: 'rajdhani',
  nameScale: 100,
  showPeakAsMmr: false,
  showCompactPeak: false,
  lookup: { platform: 'epic', username: '' },
}

/** Cards had one of these themes before they had a skin with colours of its own. */
const STREAMER_CARD_LEGACY_THEMES: ReadonlyMap<
  unknown,
  { accent: string; background: string; opacity: number }
> = new Map([
  ['crystal', { accent: '#a855f7', background: '#1e0a32', opacity: 85 }],
  ['frost', { accent: '#38bdf8', background: '#081428', opacity: 85 }],
  ['rose', { accent: '#ec4899', background: '#230816', opacity: 85 }],
  ['dark', { accent: '#ff6020', background: '#0e0e1a', opacity: 88 }],
  ['neon', { accent: '#00ff88', background: '#040e0a', opacity: 90 }],
  ['esports', { accent: '#3b82f6', background: '#000818', opacity: 92 }],
])

function normalizeStreamerCardColors(card: JsonRecord, skin: StreamerCardSkin): StreamerCardColors {
  const skinBgOpacity = clampInteger(card.skinBgOpacity, 0, 100, streamerCardDefaults.skinBgOpacity)
  const legacy = STREAMER_CARD_LEGACY_THEMES.get(card.theme)
  if (legacy && !card.skinAccent && !card.skinBg) {
    // The other skins paint a background of their own.
    return skin === 'classic'
      ? { skinAccent: legacy.accent, skinBg: legacy.background, skinBgOpacity: legacy.opacity }
      : { skinAccent: legacy.accent, skinBg: '', skinBgOpacity }
  }
  return {
    skinAccent: card.skinAccent === 'rank' ? 'rank' : hex(card.skinAccent, ''),
    skinBg: hex(card.skinBg, ''),
    skinBgOpacity,
  }
}

export function normalizeStreamerCard(
  card: JsonRecord,
): JsonRecord & Omit<StreamerCardSettings, 'enabled' | 'font' | 'lookup'> {
  const { theme, ...kept } = card
  const skin = choice(card.skin, STREAMER_CARD_SKINS, streamerCardDefaults.skin)
  const showPeakAsMmr = card.showPeakAsMmr === true
  return {
    ...kept,
    skin,
    skinCorners: choice(card.skinCorners, STREAMER_CARD_CORNERS, streamerCardDefaults.skinCorners),
    mode: choice(card.mode, STREAMER_CARD_MODES, streamerCardDefaults.mode),
    skinGlow: clampInteger(card.skinGlow, 0, 100, streamerCardDefaults.skinGlow),
    ...normalizeStreamerCardColors(card, skin),
    nameScale: clampInteger(card.nameScale, 50, 110, streamerCardDefaults.nameScale),
    showPeakAsMmr,
    showCompactPeak: card.showCompactPeak === true && !showPeakAsMmr,
  }
}
