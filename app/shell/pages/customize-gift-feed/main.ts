import { giftFeedOverlayDefaults } from '../../../contracts/settings/gift-feed-overlay.ts'
import { openCustomizeWindow } from '../shared/customize/customize-window.tsx'
import { feedAppearance, feedColors, feedLayout, pictureShape } from '../shared/customize/feed-form.ts'

openCustomizeWindow({
  name: 'Gift Feed',
  overlay: '/gift-feed',
  section: 'giftFeedOverlay',
  defaults: giftFeedOverlayDefaults,
  form: [
    feedLayout,
    feedAppearance,
    {
      title: 'Sender Profile Picture',
      controls: [
        {
          kind: 'switch',
          label: 'Show sender profile picture',
          hint: 'Hide to render the row without an avatar.',
          path: 'showSenderPfp',
        },
        pictureShape,
      ],
    },
    {
      title: 'Gift Display',
      controls: [
        {
          kind: 'switch',
          label: 'Show gift image',
          hint: 'Hide to render gift name + coins only.',
          path: 'showGiftImage',
        },
        {
          kind: 'switch',
          label: 'Show gift name',
          hint: 'Hide to render image + coins only.',
          path: 'showGiftName',
        },
        {
          kind: 'switch',
          label: 'Show coin amount',
          hint: 'Hide to render image + name only.',
          path: 'showCoinAmount',
        },
      ],
    },
    {
      title: 'Chat',
      controls: [
        {
          kind: 'switch',
          label: 'Show chat messages',
          hint: 'Mix live chat into the feed alongside gifts.',
          path: 'showChat',
        },
      ],
    },
    {
      title: 'Notifications',
      controls: [
        {
          kind: 'switch',
          label: 'Gifts',
          hint: 'Final gift sends only. Streaks post one row.',
          path: 'notifications.gifts',
        },
        {
          kind: 'switch',
          label: 'Follows',
          hint: 'Show a row when someone follows.',
          path: 'notifications.follows',
        },
        {
          kind: 'switch',
          label: 'Likes',
          hint: 'One row per like burst as TikTok batches them.',
          path: 'notifications.likes',
        },
        {
          kind: 'switch',
          label: 'Subscribes',
          hint: 'Show a row when someone subscribes.',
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
          hint: 'A row per entering viewer. Noisy on busy streams.',
          path: 'notifications.joins',
        },
      ],
    },
    ...feedColors,
  ],
})
