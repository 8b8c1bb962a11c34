import {
  type MultichatOverlaySettings,
  multichatOverlayDefaults,
} from '#contracts/settings/multichat-overlay.ts'
import { position, theme } from '../rows.ts'
import { inSection, type Schema, SMALL_SOURCE } from '../schema.ts'

export const multichat: Schema<MultichatOverlaySettings> = {
  label: 'Multichat',
  ...inSection('multichatOverlay'),
  defaults: multichatOverlayDefaults,
  preview: { path: '/multichat', ...SMALL_SOURCE },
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
