import { chatFeedOverlayDefaults } from '../../contracts/settings/chat-feed-overlay.ts'
import { anyOf, demoChat, demoNotice, demoViewer, shownKinds } from '../feed/demo.ts'
import { actionText, coinChip, giftPicture, viewerName } from '../feed/drawing.ts'
import { startFeed } from '../feed/feed.ts'
import { greyShape } from '../feed/placeholder.ts'
import { GIFT_NOTICE } from '../feed/rows.ts'
import { element } from '../shared/element.ts'

/** Chat, with a short notice for everything else that viewers do. */

const DEMO_CYCLE = ['follow', 'like', 'subscribe', 'share', 'gift', 'join'] as const
const ROSE = { name: 'Rose', imageUrl: '', coinCount: 1 }
const PLACEHOLDER_WIDTHS = ['72%', '54%', '88%', '63%', '80%', '48%', '67%', '58%']

startFeed({
  overlayId: 'chat-feed',
  section: 'chatFeedOverlay',
  defaults: chatFeedOverlayDefaults,
  showsAvatar: settings => settings.showPfp,

  drawGift({ user, gift }, settings) {
    const sent = `sent ${gift.name || 'a gift'}${gift.count > 1 ? ` ×${gift.count}` : ''}`
    const text = element(
      'div',
      'feed-text',
      `${GIFT_NOTICE.emoji} `,
      viewerName(user, settings),
      ' ',
      actionText(sent, GIFT_NOTICE.color),
    )
    return [text, giftPicture(gift.imageUrl), ...(gift.coins > 0 ? [coinChip(gift.coins)] : [])]
  },

  drawPlaceholder: (_settings, index) => [greyShape('zintra-skel-line', PLACEHOLDER_WIDTHS[index])],

  listenForGifts(socket, add) {
    socket.on('engagement-event', ({ type, payload }) => {
      // A running streak is one row, drawn when it ends.
      if (type !== 'gift' || !payload.isFinal) return
      const { user, gift, repeatCount, value } = payload
      add({
        kind: 'gift',
        user,
        gift: { name: gift.name, imageUrl: gift.imageUrl, count: repeatCount, coins: value },
      })
    })
  },

  createDemo(gifts) {
    let rows = 0
    let notices = 0
    return settings => {
      const kinds = shownKinds(DEMO_CYCLE, settings)
      const isNotice = ++rows % 3 === 0 || !settings.showChat
      if (kinds.length === 0 || !isNotice) return settings.showChat ? demoChat() : undefined
      const kind = kinds[notices++ % kinds.length]!
      if (kind !== 'gift') return demoNotice(kind)
      const { name, imageUrl, coinCount } = gifts.length > 0 ? anyOf(gifts) : ROSE
      const count = 1 + Math.floor(Math.random() * 5)
      return { kind, user: demoViewer(), gift: { name, imageUrl, count, coins: coinCount * count } }
    }
  },
})
