import { type TtsOverlaySettings, ttsOverlayDefaults } from '#contracts/settings/tts-overlay.ts'
import { position, theme } from '../rows.ts'
import { FULL_HD, inSection, type Schema } from '../schema.ts'

export const tts: Schema<TtsOverlaySettings> = {
  label: 'TTS',
  ...inSection('ttsOverlay'),
  defaults: ttsOverlayDefaults,
  preview: { path: '/tts?customize', ...FULL_HD },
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
