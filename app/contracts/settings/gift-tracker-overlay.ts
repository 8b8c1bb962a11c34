import { type GiftHighlightSettings, giftHighlightDefaults } from './gift-highlight.ts'

export interface GiftTrackerOverlaySettings extends GiftHighlightSettings {
  selectedGiftId: string
  /** Finds the gift when its id hasn't been seen, whatever the case. */
  selectedGiftName: string
  /** Shown until the gift has arrived. */
  selectedGiftImageUrl: string
  targetCount: number
}

export const giftTrackerOverlayDefaults: GiftTrackerOverlaySettings = {
  ...giftHighlightDefaults('Gift Tracker'),
  selectedGiftId: '5655',
  selectedGiftName: 'Rose',
  selectedGiftImageUrl: '',
  targetCount: 50,
}
