import { chatFeedOverlayDefaults } from '../../../contracts/settings/chat-feed-overlay.ts'
import { openCustomizeWindow } from '../shared/customize/customize-window.tsx'
import { feedAppearance, feedColors, feedLayout, pictureShape } from '../shared/customize/feed-form.ts'

openCustomizeWindow({
  name: 'Chat Feed',
  overlay: '/chat-feed',
  section: 'chatFeedOverlay',
  defaults: chatFeedOverlayDefaults,
  form: [
    feedLayout,
    {
      title: 'Chat',
      controls: [
        {
          kind: 'switch',
          label: 'Show chat messages',
          hint: 'Turn off to run the feed as notifications only.',
          path: 'showChat',
        },
      ],
    },
    {
      title: 'Notifications',
      controls: [
        {
          kind: 'switch',
          label: 'Follows',
          hint: 'Show a row when someone follows.',
          path: 'notifications.follows',
        },
        {
          kind: 'switch',
          label: 'Gifts',
          hint: 'Final gift sends only. Streaks post one row.',
          path: 'notifications.gifts',
        },
        {
          kind: 'switch',
          label: 'Likes',
          hint: 'One row per like burst as TikTok batches them.',
          path: 'notifications.likes',
        },
        {
          kind: 'switch',
          label: 'Subscribers',
          hint: 'Show new subscribers.',
          path: 'notifications.subscribes',
        },
        {
          kind: 'switch',
          label: 'Shares',
          hint: 'Show a row when someone shares the stream.',
          path: 'notifications.shares',
        },
        {
          kind: 'switch',
          label: 'Joins',
          hint: 'Every viewer entering. Noisy on busy streams.',
          path: 'notifications.joins',
        },
      ],
    },
    feedAppearance,
    {
      title: 'Profile Picture',
      controls: [
        {
          kind: 'switch',
          label: 'Show profile picture',
          hint: 'Hide to render text-only rows.',
          path: 'showPfp',
        },
        pictureShape,
      ],
    },
    ...feedColors,
  ],
})
