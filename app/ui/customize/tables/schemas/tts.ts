import { type TtsOverlaySettings, ttsOverlayDefaults } from '#contracts/settings/tts-overlay.ts'
import { position, theme } from '../rows.ts'
import { inSection, type Schema, SMALL_SOURCE } from '../schema.ts'

export const tts: Schema<TtsOverlaySettings> = {
  label: 'TTS',
  ...inSection('ttsOverlay'),
  defaults: ttsOverlayDefaults,
  preview: { path: '/tts?customize', ...SMALL_SOURCE },
  form: [
    {
      title: 'Settings',
      hint: "Who is read, which lines and how often: see the dashboard's TTS panel.",
      controls: [
        theme,
        position,
        { kind: 'number', path: 'queueLimit', label: 'Queue Limit', half: true, min: 1 },
        { kind: 'number', path: 'volume', label: 'Volume', half: true, min: 0, max: 1, step: 0.05 },
      ],
    },
  ],
}
