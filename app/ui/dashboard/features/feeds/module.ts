import { enabledOf } from '../../frame/cards/card.ts'
import type { DashboardModule } from '../../frame/module.ts'
import { GIFT_EVENTS } from '../../frame/simulate/catalog.ts'

/** A feed fills whatever source it is given; in a small one its rows can be read on a card. */
const preview = { query: '?preview=1', shape: { width: 608, height: 384 } }

export const feeds: DashboardModule = {
  cards: [
    {
      id: 'chat-feed',
      order: 120,
      name: 'Chat Feed',
      description: 'Bottom-up TikTok chat feed with role tiers, pfp, and custom username colors.',
      path: '/chat-feed',
      preview,
      toggle: enabledOf('chatFeedOverlay'),
      simulate: { lead: ['chat'], demoPreview: true, placement: 'chat-feed' },
    },
    {
      id: 'gift-feed',
      order: 130,
      name: 'Gift Feed',
      description:
        'Bottom-up TikTok gift feed with sender pfp, gift image, and coin amount. Can also mix in live chat and engagement notifications.',
      path: '/gift-feed',
      preview,
      toggle: enabledOf('giftFeedOverlay'),
      simulate: { lead: [...GIFT_EVENTS, 'chat'], demoPreview: true, placement: 'gift-feed' },
    },
  ],
}
