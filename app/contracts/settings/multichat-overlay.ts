import type { OverlayPanelSettings } from './overlay-panel.ts'

export interface MultichatOverlaySettings extends OverlayPanelSettings {
  maxMessages: number
  messageTtlMs: number
  showTimestamps: boolean
  showAvatars: boolean
}

export const multichatOverlayDefaults: MultichatOverlaySettings = {
  enabled: true,
  theme: 'crystal',
  position: 'center',
  maxMessages: 8,
  messageTtlMs: 45000,
  showTimestamps: true,
  showAvatars: true,
}
