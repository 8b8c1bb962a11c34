import {
  type GiftHighlightSettings,
  giftHighlightDefaults,
  type ViewerLineSettings,
  viewerLineDefaults,
} from './gift-highlight.ts'

export interface TopGiftStreakOverlaySettings extends GiftHighlightSettings, ViewerLineSettings {}

export const topGiftStreakOverlayDefaults: TopGiftStreakOverlaySettings = {
  ...giftHighlightDefaults('Top Streak'),
  ...viewerLineDefaults,
}
