import { type FeedSettings, feedDefaults } from './feed.ts'

export interface GiftFeedOverlaySettings extends FeedSettings {
  showSenderPfp: boolean
  showGiftImage: boolean
  showGiftName: boolean
  showCoinAmount: boolean
}

export const giftFeedOverlayDefaults: GiftFeedOverlaySettings = {
  ...feedDefaults,
  showSenderPfp: true,
  showGiftImage: true,
  showGiftName: true,
  showCoinAmount: true,
}
