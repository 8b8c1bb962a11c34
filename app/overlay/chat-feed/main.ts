import './chat-feed.css'
import type { GiftInfo, PublicViewer } from '#contracts/engagement.ts'
import { chatFeedOverlayDefaults } from '#contracts/settings/chat-feed-overlay.ts'
import { coinChip } from '../shared/feed/coin-chip.ts'
import { anyOf, demoChat, demoDeed, demoGifts, demoViewer, readCheapestGifts } from '../shared/feed/demo.ts'
import { startFeed } from '../shared/feed/feed.ts'
import { greyShape } from '../shared/feed/placeholder.ts'
import { type FeedRow, noticeRow } from '../shared/feed/rows.ts'
import { isolated } from '../shared/isolated.ts'
import { giftPicture } from '../shared/pictures.ts'

/** Chat, with a short notice for everything else that viewers do. */

const ROSE = { name: 'Rose', imageUrl: '', coinCount: 1 }
const PLACEHOLDER_WIDTHS = ['72%', '54%', '88%', '63%', '80%', '48%', '67%', '58%']

type SentGift = Pick<GiftInfo, 'name' | 'imageUrl'>

function giftRow(user: PublicViewer, { name, imageUrl }: SentGift, count: number, coins: number): FeedRow {
  const text = `sent ${isolated(name) || 'a gift'}${count > 1 ? ` ×${count}` : ''}`
  return noticeRow('gift', user, text, () => [
    ' ',
    giftPicture('feed-gift', { name, imageUrl }),
    ...(coins > 0 ? [' ', coinChip(coins)] : []),
  ])
}

startFeed({
  overlayId: 'chat-feed',
  section: 'chatFeedOverlay',
  defaults: chatFeedOverlayDefaults,
  showsAvatar: settings => settings.showPfp,
  drawPlaceholder: (_settings, index) => [greyShape('zintra-skel-line', PLACEHOLDER_WIDTHS[index])],

  giftEvents: add => ({
    'engagement-event'({ type, payload }) {
      // A running streak is one row, drawn when it ends.
      if (type !== 'gift' || !payload.isFinal) return
      add(giftRow(payload.user, payload.gift, payload.repeatCount, payload.value))
    },
  }),

  async createDemo() {
    const gifts = demoGifts(await readCheapestGifts(), [ROSE])
    const demoGift = () => {
      const gift = anyOf(gifts)
      const count = 1 + Math.floor(Math.random() * 5)
      return giftRow(demoViewer(), gift, count, gift.coinCount * count)
    }
    let rows = 0
    let notices = 0
    return settings => {
      rows++
      const cycle = [
        demoDeed('follow'),
        demoDeed('like'),
        demoDeed('subscribe'),
        demoDeed('share'),
        demoGift(),
        demoDeed('join'),
      ].filter(row => row.isShown(settings))
      if (cycle.length > 0 && (rows % 3 === 0 || !settings.showChat)) return cycle[notices++ % cycle.length]
      return settings.showChat ? demoChat() : undefined
    }
  },
})
