export interface SpotifyOverlaySettings {
  enabled: boolean
  /** Otherwise the overlay shows only while a song is new. */
  displayOverlayPermanently: boolean
  motion: 'full' | 'low'
}

export const spotifyOverlayDefaults: SpotifyOverlaySettings = {
  enabled: true,
  displayOverlayPermanently: true,
  motion: 'full',
}
