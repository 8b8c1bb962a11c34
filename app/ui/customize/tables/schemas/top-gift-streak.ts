import {
  type TopGiftStreakOverlaySettings,
  topGiftStreakOverlayDefaults,
} from '#contracts/settings/top-gift-streak-overlay.ts'
import { type Schema, WIDGET_SIZE } from '../schema.ts'
import { inHighlightSection, rowsWithViewer } from './gift-highlight.ts'

export const topGiftStreak: Schema<TopGiftStreakOverlaySettings> = {
  label: 'Top Streak',
  ...inHighlightSection('topGiftStreakOverlay'),
  defaults: topGiftStreakOverlayDefaults,
  preview: { path: '/top-gift-streak?customize', ...WIDGET_SIZE },
  previewsEdits: true,
  form: [{ title: 'Settings', controls: rowsWithViewer('Value') }],
}
