import {
  type GiftHighlightSettings,
  giftHighlightDefaults,
  type ViewerLineSettings,
  viewerLineDefaults,
} from './gift-highlight.ts'

export interface TopGiftOverlaySettings extends GiftHighlightSettings, ViewerLineSettings {}

export const topGiftOverlayDefaults: TopGiftOverlaySettings = {
  ...giftHighlightDefaults('Top Gift'),
  ...viewerLineDefaults,
}
