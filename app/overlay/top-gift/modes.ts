import type { EngagementState, GiftInfo, GiftPayload, PublicViewer } from '#contracts/engagement.ts'
import type { GiftHighlightSettings, ViewerLineSettings } from '#contracts/settings/gift-highlight.ts'
import {
  type GiftTrackerOverlaySettings,
  giftTrackerOverlayDefaults,
} from '#contracts/settings/gift-tracker-overlay.ts'
import { topGiftOverlayDefaults } from '#contracts/settings/top-gift-overlay.ts'
import { topGiftStreakOverlayDefaults } from '#contracts/settings/top-gift-streak-overlay.ts'
import { selectedGiftFrom, targetOf } from '../shared/tracked-gift.ts'

/** Any of the three sections. */
export type HighlightConfig = GiftHighlightSettings & Partial<ViewerLineSettings & GiftTrackerOverlaySettings>

export interface HighlightItem {
  user?: Partial<PublicViewer>
  valueText: string
  /** What the rules for showing compare. */
  metric: number
  gift?: Pick<GiftInfo, 'name' | 'imageUrl'>
}

export interface Mode {
  overlayId: 'top-gift' | 'top-gift-streak' | 'gift-tracker'
  section: 'topGiftOverlay' | 'topGiftStreakOverlay' | 'giftTrackerOverlay'
  defaults: typeof topGiftOverlayDefaults | GiftTrackerOverlaySettings
  itemFrom(state: EngagementState, config: HighlightConfig): HighlightItem | undefined
  testItemFromGift(payload: GiftPayload, config: HighlightConfig): HighlightItem
  demoItem(config: HighlightConfig): HighlightItem
}

type Giver = Pick<HighlightItem, 'user' | 'gift'>

const DEMO_GIVER: Giver = { user: { username: 'LunaFox' } }

function coinsItem({ user, gift }: Giver, coins = 0): HighlightItem {
  return { user, gift, metric: coins, valueText: coins.toLocaleString() }
}

function streakItem({ user, gift }: Giver, count = 0): HighlightItem {
  return { user, gift, metric: count, valueText: `x${count.toLocaleString()} Streak` }
}

function trackerItem(gift: Giver['gift'], count: number, config: HighlightConfig): HighlightItem {
  const target = targetOf(config.targetCount)
  return { gift, metric: count, valueText: `${count.toLocaleString()} / ${target.toLocaleString()}` }
}

function trackedItem(state: Partial<EngagementState>, config: HighlightConfig): HighlightItem {
  const gift = selectedGiftFrom(state, { ...giftTrackerOverlayDefaults, ...config })
  return trackerItem(gift, gift.count, config)
}

const TOP_GIFT: Mode = {
  overlayId: 'top-gift',
  section: 'topGiftOverlay',
  defaults: topGiftOverlayDefaults,
  itemFrom: ({ giftHighlights: { topGift } }) =>
    topGift ? coinsItem(topGift, topGift.coinValue) : undefined,
  testItemFromGift: payload => coinsItem(payload, payload.gift.coins || payload.value),
  demoItem: () => coinsItem(DEMO_GIVER, 500),
}

const TOP_STREAK: Mode = {
  overlayId: 'top-gift-streak',
  section: 'topGiftStreakOverlay',
  defaults: topGiftStreakOverlayDefaults,
  itemFrom: ({ giftHighlights: { streak } }) =>
    streak.best ? streakItem(streak.best, streak.best.count) : undefined,
  testItemFromGift: payload => streakItem(payload, payload.repeatCount),
  demoItem: () => streakItem(DEMO_GIVER, 5),
}

const GIFT_TRACKER: Mode = {
  overlayId: 'gift-tracker',
  section: 'giftTrackerOverlay',
  defaults: giftTrackerOverlayDefaults,
  itemFrom: trackedItem,
  testItemFromGift: (payload, config) => trackerItem(payload.gift, payload.repeatCount || 1, config),
  demoItem: config => trackedItem({}, config),
}

export function modeOf(path: string): Mode {
  return [TOP_STREAK, GIFT_TRACKER].find(mode => path.includes(mode.overlayId)) ?? TOP_GIFT
}
