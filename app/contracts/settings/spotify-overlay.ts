export interface SpotifyOverlaySettings {
  enabled: boolean
  displayOverlayPermanently: boolean
  motion: 'full' | 'low'
}

export const spotifyOverlayDefaults: SpotifyOverlaySettings = {
  enabled: true,
  displayOverlayPermanently: true,
  motion: 'full',
}
