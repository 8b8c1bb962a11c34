import { giftFeedOverlayDefaults } from '#contracts/settings/gift-feed-overlay.ts'
import { formEditor } from '../../shared/customize/form-editor.tsx'
import { openCustomize } from '../../shared/customize/frame.tsx'
import {
  FEED_PREVIEW_SIZE,
  feedAppearance,
  feedColors,
  feedLayout,
  pictureShape,
  toggle,
} from '../feed-form.ts'

openCustomize({
  name: 'Gift Feed',
  section: 'giftFeedOverlay',
  preview: { path: '/gift-feed?preview=1', ...FEED_PREVIEW_SIZE },
  ...formEditor(giftFeedOverlayDefaults, [
    feedLayout,
    feedAppearance,
    {
      title: 'Sender Profile Picture',
      controls: [
        toggle('showSenderPfp', 'Show sender profile picture', 'Hide to render the row without an avatar.'),
        pictureShape,
      ],
    },
    {
      title: 'Gift Display',
      controls: [
        toggle('showGiftImage', 'Show gift image', 'Hide to render gift name + coins only.'),
        toggle('showGiftName', 'Show gift name', 'Hide to render image + coins only.'),
        toggle('showCoinAmount', 'Show coin amount', 'Hide to render image + name only.'),
      ],
    },
    {
      title: 'Chat',
      controls: [toggle('showChat', 'Show chat messages', 'Mix live chat into the feed alongside gifts.')],
    },
    {
      title: 'Notifications',
      controls: [
        toggle('notifications.gifts', 'Gifts', 'Final gift sends only. Streaks post one row.'),
        toggle('notifications.follows', 'Follows', 'Show a row when someone follows.'),
        toggle('notifications.likes', 'Likes', 'One row per like burst as TikTok batches them.'),
        toggle('notifications.subscribes', 'Subscribes', 'Show a row when someone subscribes.'),
        toggle('notifications.shares', 'Shares', 'Show a row when someone shares the stream.'),
        toggle('notifications.joins', 'Joins', 'A row per entering viewer. Noisy on busy streams.'),
      ],
    },
    ...feedColors,
  ]),
})
