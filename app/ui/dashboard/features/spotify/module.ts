import { enabledOf } from '../../frame/cards/card.ts'
import type { DashboardModule } from '../../frame/module.ts'
import { Connection } from './connection.tsx'
import { Refresh, SpotifyHead, SpotifySections } from './panel.tsx'
import { spotifySettings, spotifyState } from './state.ts'

export const spotify: DashboardModule = {
  panels: { spotify: SpotifyHead },
  cards: [
    {
      id: 'spotify',
      panel: 'spotify',
      order: 10,
      name: 'Spotify',
      description: 'Now Playing and song request overlay powered by Zintra-owned Spotify state.',
      path: '/spotify',
      preview: { query: '?preview', shape: { width: 760, height: 430 }, label: false },
      toggle: enabledOf('spotifyOverlay'),
      Actions: Refresh,
      Beside: Connection,
    },
  ],
  sections: [{ place: 'spotify', View: SpotifySections }],
  settings: [spotifySettings],
  events: {
    'spotify-state'(state) {
      spotifyState.value = state
    },
  },
}
