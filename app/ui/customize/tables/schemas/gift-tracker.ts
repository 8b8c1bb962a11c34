import {
  type GiftTrackerOverlaySettings,
  giftTrackerOverlayDefaults,
} from '#contracts/settings/gift-tracker-overlay.ts'
import { type Schema, WIDGET_SIZE } from '../schema.ts'
import { effectRows, inHighlightSection, lineRows, textRows } from './gift-highlight.ts'

export const giftTracker: Schema<GiftTrackerOverlaySettings> = {
  label: 'Gift Tracker',
  ...inHighlightSection('giftTrackerOverlay'),
  defaults: giftTrackerOverlayDefaults,
  preview: { path: '/gift-tracker?customize', ...WIDGET_SIZE },
  previewsEdits: true,
  form: [
    {
      title: 'Settings',
      controls: [
        ...textRows('Top Text Color'),
        ...Object.values(lineRows('Value')),
        ...effectRows,
        {
          kind: 'gift',
          path: 'selectedGiftId',
          namePath: 'selectedGiftName',
          imagePath: 'selectedGiftImageUrl',
          label: 'Selected Gift',
        },
        { kind: 'number', path: 'targetCount', label: 'Target Count', min: 1 },
      ],
    },
  ],
}
