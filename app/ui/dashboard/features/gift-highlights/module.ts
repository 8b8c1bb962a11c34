import { type CardState, enabledOf } from '../../frame/cards/card.ts'
import type { DashboardModule } from '../../frame/module.ts'
import { GIFT_EVENTS, type SimulatedEvent } from '../../frame/simulate/catalog.ts'

const preview = {
  query: '?preview',
  shape: { width: 760, height: 480, view: { x: 57, y: 36, width: 646, height: 408 } },
}

const menu = { lead: GIFT_EVENTS, demoPreview: true }

const STREAK: SimulatedEvent = {
  type: 'gift',
  icon: '🔥',
  label: 'Gift streak of 5',
  hint: 'One viewer sends 5 in a row',
  coins: 5,
  repeatCount: 5,
}

function trackedGift({ settings }: CardState): SimulatedEvent[] {
  const { selectedGiftId, selectedGiftName } = settings.giftTrackerOverlay
  if (!selectedGiftId) return []
  const giftName = String(selectedGiftName ?? '')
  return [
    {
      type: 'gift',
      icon: '🎯',
      label: [...giftName].slice(0, 40).join('') || 'Tracked gift',
      hint: 'The gift this tracker counts',
      coins: 1,
      giftId: String(selectedGiftId),
      giftName,
    },
  ]
}

export const giftHighlights: DashboardModule = {
  cards: [
    {
      id: 'gift-tracker',
      order: 50,
      name: 'Gift Tracker',
      description: 'Track progress toward a target count for one selected TikTok gift.',
      path: '/gift-tracker',
      preview,
      toggle: enabledOf('giftTrackerOverlay'),
      simulate: { ...menu, extras: trackedGift, placement: 'gift-tracker' },
    },
    {
      id: 'top-gift',
      order: 60,
      name: 'Top Gift',
      description: 'Show the biggest single gift sent during the current stream session.',
      path: '/top-gift',
      preview,
      toggle: enabledOf('topGiftOverlay'),
      simulate: { ...menu, placement: 'top-gift' },
    },
    {
      id: 'top-gift-streak',
      order: 70,
      name: 'Top Streak',
      description: 'Show the longest single-viewer gift streak from the current session.',
      path: '/top-gift-streak',
      preview,
      toggle: enabledOf('topGiftStreakOverlay'),
      simulate: { ...menu, extras: () => [STREAK], placement: 'top-gift-streak' },
    },
  ],
}
