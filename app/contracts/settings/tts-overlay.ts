import type { OverlayPanelSettings } from './overlay-panel.ts'

/** The page that shows the line being read. Speech itself falls back on these where `tts` says nothing. */
export interface TtsOverlaySettings extends OverlayPanelSettings {
  /** The language tag that the browser's own voice speaks with. */
  language: string
  triggerMode: 'dot' | 'command'
  command: string
  queueLimit: number
  cooldownSeconds: number
  /** 0 to 1. */
  volume: number
}

export const ttsOverlayDefaults: TtsOverlaySettings = {
  enabled: true,
  theme: 'rose',
  position: 'center',
  language: 'en-US',
  triggerMode: 'dot',
  command: '!tts',
  queueLimit: 5,
  cooldownSeconds: 20,
  volume: 0.75,
}
