import {
  type MultichatOverlaySettings,
  multichatOverlayDefaults,
} from '#contracts/settings/multichat-overlay.ts'
import { position, theme } from '../rows.ts'
import { FULL_HD, inSection, type Schema } from '../schema.ts'

export const multichat: Schema<MultichatOverlaySettings> = {
  label: 'Multichat',
  ...inSection('multichatOverlay'),
  defaults: multichatOverlayDefaults,
  preview: { path: '/multichat', ...FULL_HD },
  form: [
    {
      title: 'Settings',
      controls: [
        { kind: 'number', path: 'maxMessages', label: 'Max Messages', half: true, min: 1 },
        { kind: 'number', path: 'messageTtlMs', label: 'Message TTL Ms', half: true, min: 0, step: 1000 },
        theme,
        position,
      ],
    },
  ],
}
