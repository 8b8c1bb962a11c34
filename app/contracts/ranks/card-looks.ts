import type { RankMode, StreamerCardSkin } from '../settings/streamer-card.ts'

export const MODE_LABELS: Record<RankMode, string> = {
  mode1v1: '1v1 Duel',
  mode2v2: '2v2 Doubles',
  mode3v3: '3v3 Standard',
  modeHoops: 'Hoops',
  modeRumble: 'Rumble',
  modeDropshot: 'Dropshot',
  modeSnowday: 'Snow Day',
  modeTournament: 'Tournaments',
  modeQuads: '4v4 Quads',
  modeHeatseeker: 'Heatseeker',
}

/** Each skin's name, and the colours that it has until the streamer picks others. */
export const SKINS: Record<StreamerCardSkin, { label: string; accent: string; background: string }> = {
  classic: { label: 'Classic', accent: '#ff8a3d', background: '#0e0e1a' },
  sleek: { label: 'Sleek', accent: '#7dd3fc', background: '#101826' },
  neon: { label: 'Neon', accent: '#00ff88', background: '#040e0a' },
  pro: { label: 'Pro', accent: '#1d4ed8', background: '#f6f7fb' },
  esports: { label: 'Esports', accent: '#ff4d67', background: '#0b0f1e' },
  simple: { label: 'Simple', accent: '#ffffff', background: '#111114' },
  zintra: { label: 'Zintra', accent: '#d3a4ff', background: '#1e0a32' },
  foil: { label: 'Foil', accent: '#ffd977', background: '#1c1626' },
  boost: { label: 'Boost', accent: '#ffb020', background: '#1a0d08' },
  arcade: { label: 'Arcade', accent: '#ffe14d', background: '#1b1150' },
}
