/** What every overlay drawn as a panel has in common. */
export interface OverlayPanelSettings {
  enabled: boolean
  theme: PanelTheme
  position: PanelPosition
}

export type PanelTheme = 'crystal' | 'neon' | 'rose' | 'esports' | 'spotify'

export type PanelPosition = 'topLeft' | 'topRight' | 'bottomLeft' | 'bottomRight' | 'center'
