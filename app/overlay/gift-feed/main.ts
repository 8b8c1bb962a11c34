import type { CatalogGift } from '../../contracts/catalog.ts'
import { giftFeedOverlayDefaults } from '../../contracts/settings/gift-feed-overlay.ts'
import { anyOf, demoChat, demoNotice, demoViewer, shownKinds } from '../feed/demo.ts'
import { coinChip, giftPicture, viewerName } from '../feed/drawing.ts'
import { startFeed } from '../feed/feed.ts'
import { greyShape } from '../feed/placeholder.ts'
import { element } from '../shared/element.ts'

/** Every gift with its picture and worth; chat and other notices can run along. */

const DEMO_CYCLE = ['follow', 'like', 'subscribe', 'share', 'join'] as const
const DEMO_GIFTS = [
  { name: 'Rose', imageUrl: '', coinCount: 1 },
  { name: 'TikTok', imageUrl: '', coinCount: 1 },
  { name: 'Heart Me', imageUrl: '', coinCount: 5 },
]
const PLACEHOLDER_WIDTHS = ['58%', '40%', '66%', '47%', '52%', '38%', '60%', '44%']

/** The catalog knows better names and pictures than some live events. */
const known = new Map<string, CatalogGift>()

async function findInCatalog(giftId: string): Promise<CatalogGift | undefined> {
  const gift = known.get(giftId)
  if (gift || !giftId) return gift
  try {
    const response = await fetch(`/catalog/tiktok-gifts/${encodeURIComponent(giftId)}`)
    if (response.ok) known.set(giftId, await response.json())
  } catch {
    // The event's own name and picture will do.
  }
  return known.get(giftId)
}

startFeed({
  overlayId: 'gift-feed',
  section: 'giftFeedOverlay',
  defaults: giftFeedOverlayDefaults,
  showsAvatar: settings => settings.showSenderPfp,

  drawGift({ user, gift }, settings) {
    const name = element('span', 'feed-sender', viewerName(user, settings), ':')
    return [
      name,
      ...(settings.showGiftImage ? [giftPicture(gift.imageUrl)] : []),
      ...(settings.showGiftName ? [element('span', 'feed-gift-name', gift.name)] : []),
      ...(settings.showCoinAmount ? [coinChip(gift.coins)] : []),
    ]
  },

  drawPlaceholder: (settings, index) => [
    ...(settings.showGiftImage ? [greyShape('feed-gift')] : []),
    ...(settings.showGiftName ? [greyShape('zintra-skel-line', PLACEHOLDER_WIDTHS[index])] : []),
    ...(settings.showCoinAmount ? [greyShape('feed-coins')] : []),
  ],

  listenForGifts(socket, add) {
    socket.on('gift-alert', async ({ user, gift, isFinal, repeatCount, value }) => {
      if (isFinal === false) return
      const { name, imageUrl } = (await findInCatalog(gift.id)) ?? gift
      add({
        kind: 'gift',
        user,
        gift: {
          name: name || gift.name || 'Gift',
          imageUrl: imageUrl || gift.imageUrl,
          count: repeatCount,
          coins: value,
        },
      })
    })
  },

  createDemo(gifts) {
    let rows = 0
    return settings => {
      const notices = shownKinds(DEMO_CYCLE, settings)
      const showsGifts = settings.notifications.gifts
      const turn = ++rows
      if (!(showsGifts && turn % 2 === 1)) {
        if (notices.length > 0 && (!settings.showChat || turn % 4 === 0)) {
          return demoNotice(notices[Math.floor(turn / 4) % notices.length]!)
        }
        if (settings.showChat) return demoChat()
        if (!showsGifts) return undefined
      }
      const { name, imageUrl, coinCount } = anyOf(gifts.length > 0 ? gifts : DEMO_GIFTS)
      return { kind: 'gift', user: demoViewer(), gift: { name, imageUrl, count: 1, coins: coinCount } }
    }
  },
})
