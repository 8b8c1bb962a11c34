import type { EngagementState } from '#contracts/engagement.ts'
import type { GiftTrackerOverlaySettings } from '#contracts/settings/gift-tracker-overlay.ts'

type SeenGift = EngagementState['giftsSeen'][number]

export const targetOf = (stored: unknown): number => Math.max(1, Number(stored) || 50)

/** The gift that the streamer tracks, with a count of 0 until it has arrived. */
export function selectedGiftFrom(
  { giftsSeen = [] }: Partial<EngagementState>,
  settings: GiftTrackerOverlaySettings,
): SeenGift {
  const id = String(settings.selectedGiftId || '')
  const name = String(settings.selectedGiftName || 'Rose')
  return (
    giftsSeen.find(gift => id && gift.id === id) ??
    giftsSeen.find(gift => gift.name.toLowerCase() === name.toLowerCase()) ?? {
      id: id || name,
      name,
      imageUrl: settings.selectedGiftImageUrl || '',
      coins: 0,
      count: 0,
    }
  )
}
