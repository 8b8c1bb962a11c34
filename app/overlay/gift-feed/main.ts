import './gift-feed.css'
import type { GiftInfo, PublicViewer } from '#contracts/engagement.ts'
import {
  type GiftFeedOverlaySettings,
  giftFeedOverlayDefaults,
} from '#contracts/settings/gift-feed-overlay.ts'
import { ask } from '../shared/ask.ts'
import { element } from '../shared/element.ts'
import { coinChip } from '../shared/feed/coin-chip.ts'
import { anyOf, demoChat, demoDeed, demoGifts, demoViewer, readCheapestGifts } from '../shared/feed/demo.ts'
import { startFeed } from '../shared/feed/feed.ts'
import { greyShape } from '../shared/feed/placeholder.ts'
import { type FeedRow, viewerName } from '../shared/feed/rows.ts'
import { giftPicture } from '../shared/pictures.ts'

/** Every gift with its picture and worth; chat and other notices can run along. */

const DEMO_GIFTS = [
  { name: 'Rose', imageUrl: '', coinCount: 1 },
  { name: 'TikTok', imageUrl: '', coinCount: 1 },
  { name: 'Heart Me', imageUrl: '', coinCount: 5 },
]
const DEMO_CYCLE = ['follow', 'like', 'subscribe', 'share', 'join'] as const
const PLACEHOLDER_WIDTHS = ['58%', '40%', '66%', '47%', '52%', '38%', '60%', '44%']

const cheapestGifts = readCheapestGifts()
const knownGifts = cheapestGifts.then(gifts => new Map(gifts.map(gift => [gift.giftId, gift])))

/** The catalog knows better names and pictures than some live events. */
async function findInCatalog(giftId: string) {
  const known = await knownGifts
  if (giftId && !known.has(giftId)) {
    try {
      known.set(giftId, await ask('GET /catalog/tiktok-gifts/:giftId', { giftId }))
    } catch {
      // The event's own name and picture will do.
    }
  }
  return known.get(giftId)
}

type SentGift = Pick<GiftInfo, 'name' | 'imageUrl' | 'coins'>

function giftRow(user: PublicViewer, { name, imageUrl, coins }: SentGift): FeedRow<GiftFeedOverlaySettings> {
  return {
    look: 'gift',
    user,
    isShown: settings => settings.notifications.gifts,
    draw: settings => [
      element(
        'div',
        'feed-text',
        element('span', '', viewerName(user, settings), ':'),
        ...(settings.showGiftImage ? [giftPicture('feed-gift', { name, imageUrl })] : []),
        ...(settings.showGiftName ? [element('bdi', 'feed-gift-name', name)] : []),
        ...(settings.showCoinAmount ? [coinChip(coins)] : []),
      ),
    ],
  }
}

startFeed({
  overlayId: 'gift-feed',
  section: 'giftFeedOverlay',
  defaults: giftFeedOverlayDefaults,
  showsAvatar: settings => settings.showSenderPfp,
  drawPlaceholder: (settings, index) => [
    ...(settings.showGiftImage ? [greyShape('zintra-skel-gift')] : []),
    ...(settings.showGiftName ? [greyShape('zintra-skel-line', PLACEHOLDER_WIDTHS[index])] : []),
    ...(settings.showCoinAmount ? [greyShape('zintra-skel-coins')] : []),
  ],

  giftEvents(add) {
    let previous: Promise<void> | undefined
    return {
      'gift-alert'({ user, gift, isFinal, value }) {
        if (isFinal === false) return
        // A gift that is known already must not overtake one that is still being looked up.
        previous = Promise.all([findInCatalog(gift.id), previous]).then(([known]) =>
          add(
            giftRow(user, {
              name: known?.name || gift.name || 'Gift',
              imageUrl: known?.imageUrl || gift.imageUrl,
              coins: value ?? gift.coins ?? 0,
            }),
          ),
        )
      },
    }
  },

  async createDemo() {
    const gifts = demoGifts(await cheapestGifts, DEMO_GIFTS)
    let rows = 0
    return settings => {
      const turn = ++rows
      const gift = anyOf(gifts)
      const giftOfDemo = giftRow(demoViewer(), { ...gift, coins: gift.coinCount })
      const notices = DEMO_CYCLE.map(demoDeed).filter(row => row.isShown(settings))
      const showsGifts = settings.notifications.gifts
      if (showsGifts && turn % 2 === 1) return giftOfDemo
      if (notices.length > 0 && (!settings.showChat || turn % 4 === 0))
        return notices[Math.floor(turn / 4) % notices.length]
      if (settings.showChat) return demoChat()
      return showsGifts ? giftOfDemo : undefined
    }
  },
})
