import { type TtsOverlaySettings, ttsOverlayDefaults } from '../../../../../contracts/settings/tts-overlay.ts'
import { plainOptions, position, theme } from '../rows.ts'
import { FULL_HD, inSection, type Schema } from '../schema.ts'

export const tts: Schema<TtsOverlaySettings> = {
  label: 'TTS',
  ...inSection('ttsOverlay'),
  defaults: ttsOverlayDefaults,
  preview: { path: '/tts?customize', ...FULL_HD },
  form: [
    {
      title: 'Settings',
      controls: [
        theme,
        position,
        {
          kind: 'select',
          path: 'triggerMode',
          label: 'Trigger Mode',
          half: true,
          options: plainOptions('dot', 'command'),
        },
        { kind: 'text', path: 'command', label: 'Command', half: true },
        { kind: 'number', path: 'queueLimit', label: 'Queue Limit', half: true, min: 1 },
        { kind: 'number', path: 'cooldownSeconds', label: 'Cooldown Seconds', half: true, min: 0, step: 0.5 },
        { kind: 'number', path: 'volume', label: 'Volume', half: true, min: 0, max: 1, step: 0.05 },
      ],
    },
  ],
}
