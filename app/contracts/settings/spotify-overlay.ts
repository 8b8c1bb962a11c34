export interface SpotifyOverlaySettings {
  enabled: boolean
  displayOverlayPermanently: boolean
  motion: 'full' | 'low'
  font: string
}

export const spotifyOverlayDefaults: SpotifyOverlaySettings = {
  enabled: true,
  displayOverlayPermanently: true,
  motion: 'full',
  font: 'nunito',
}
