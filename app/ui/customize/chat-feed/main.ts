import { chatFeedOverlayDefaults } from '#contracts/settings/chat-feed-overlay.ts'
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
  name: 'Chat Feed',
  section: 'chatFeedOverlay',
  preview: { path: '/chat-feed?preview=1', ...FEED_PREVIEW_SIZE },
  ...formEditor(chatFeedOverlayDefaults, [
    feedLayout,
    {
      title: 'Chat',
      controls: [toggle('showChat', 'Show chat messages', 'Turn off to run the feed as notifications only.')],
    },
    {
      title: 'Notifications',
      controls: [
        toggle('notifications.follows', 'Follows', 'Show a row when someone follows.'),
        toggle('notifications.gifts', 'Gifts', 'Final gift sends only. Streaks post one row.'),
        toggle('notifications.likes', 'Likes', 'One row per like burst as TikTok batches them.'),
        toggle('notifications.subscribes', 'Subscribers', 'Show new subscribers.'),
        toggle('notifications.shares', 'Shares', 'Show a row when someone shares the stream.'),
        toggle('notifications.joins', 'Joins', 'Every viewer entering. Noisy on busy streams.'),
      ],
    },
    feedAppearance,
    {
      title: 'Profile Picture',
      controls: [toggle('showPfp', 'Show profile picture', 'Hide to render text-only rows.'), pictureShape],
    },
    ...feedColors,
  ]),
})
