import { type GiftOverlaySettings, giftOverlayDefaults } from '#contracts/settings/gift-overlay.ts'
import { position, theme } from '../rows.ts'
import { inSection, type Schema, SMALL_SOURCE } from '../schema.ts'

export const gifts: Schema<GiftOverlaySettings> = {
  label: 'Gifts',
  ...inSection('giftOverlay'),
  defaults: giftOverlayDefaults,
  preview: { path: '/gifts', ...SMALL_SOURCE },
  form: [
    {
      title: 'Settings',
      controls: [
        { kind: 'text', path: 'title', label: 'Title', half: true },
        { kind: 'text', path: 'counterGiftName', label: 'Counter Gift', half: true },
        { kind: 'number', path: 'counterGoal', label: 'Counter Goal', half: true, min: 1 },
        {
          kind: 'number',
          path: 'alertDurationMs',
          label: 'Alert Duration Ms',
          half: true,
          min: 0,
          step: 100,
        },
        theme,
        position,
      ],
    },
  ],
}
