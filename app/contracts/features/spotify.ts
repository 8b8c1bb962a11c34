import type { SpotifyPublicState } from '../engagement.ts'

export interface SpotifyEvents {
  'spotify-state': (state: SpotifyPublicState) => void
}
