export interface ChoosePathOverlaySettings {
  enabled: boolean
  /** Of the game's sounds in the dashboard window, in percent. */
  volume: number
}

export const choosePathOverlayDefaults: ChoosePathOverlaySettings = { enabled: true, volume: 80 }
