import { type TopGiftOverlaySettings, topGiftOverlayDefaults } from '#contracts/settings/top-gift-overlay.ts'
import { type Schema, WIDGET_SIZE } from '../schema.ts'
import { inHighlightSection, rowsWithViewer } from './gift-highlight.ts'

export const topGift: Schema<TopGiftOverlaySettings> = {
  label: 'Top Gift',
  ...inHighlightSection('topGiftOverlay'),
  defaults: topGiftOverlayDefaults,
  preview: { path: '/top-gift?customize', ...WIDGET_SIZE },
  previewsEdits: true,
  form: [{ title: 'Settings', controls: rowsWithViewer('Coin Amount') }],
}
