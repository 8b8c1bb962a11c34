export interface BattleOverlaySettings {
  enabled: boolean
  font: string
  theme: string
  glassMode: 'off' | 'dim' | 'glass'
  position: 'left' | 'right' | 'center'
  overlayHeight: number
  columnWidth: number
  feedRows: number
  showHeader: boolean
  showChampionStats: boolean
  motion: 'full' | 'low' | 'off'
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
