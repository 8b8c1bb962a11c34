import type { OverlayPanelSettings } from './overlay-panel.ts'

export interface LeaderboardLook extends OverlayPanelSettings {
  board: 'gifters' | 'likes' | 'streaks'
  /** Rows that the engine sends, 1 to 25. */
  limit: number
  showAvatars: boolean
  pfpShape: 'square' | 'circle'
  fontFamily: string
  placementColor: string
  usernameColor: string
  valueColor: string
  alignment: 'left' | 'right'
  showMedals: boolean
  showCrown: boolean
  showPlacement: boolean
  usernameGradient: boolean
}

/** One board's own values; what it lacks comes from the section. */
export type BoardSettings = Partial<LeaderboardLook> & { title: string }

export interface LeaderboardsOverlaySettings extends LeaderboardLook {
  boards: Record<'likes' | 'gifters', BoardSettings>
}

export const leaderboardsOverlayDefaults: LeaderboardsOverlaySettings = {
  enabled: true,
  theme: 'neon',
  position: 'center',
  board: 'gifters',
  limit: 10,
  showAvatars: true,
  pfpShape: 'square',
  fontFamily: 'Nunito',
  placementColor: '#ffffff',
  usernameColor: '#ffffff',
  valueColor: '#ffe66d',
  alignment: 'left',
  showMedals: true,
  showCrown: true,
  showPlacement: true,
  usernameGradient: true,
  boards: {
    likes: { enabled: true, title: 'Top 10 Likes', board: 'likes' },
    gifters: { enabled: true, title: 'Top 10 Gifters', board: 'gifters' },
  },
}
