import type { TokenMap } from '#contracts/event-tokens.ts'

export const DEMO_AVATAR = '/shared/demo-avatar.png'

/** What stands in for an event in the builder. */
export const DEMO_TOKENS = {
  '{username}': 'TestViewer',
  '{nickname}': 'TestViewer',
  '{uniqueId}': 'test_viewer',
  '{comment}': '!command',
  '{giftName}': 'Galaxy',
  '{giftname}': 'Galaxy',
  '{giftId}': '5655',
  '{repeatCount}': '1',
  '{coins}': '100',
  '{likecount}': '247',
  '{totallikecount}': '12.4k',
  '{eventType}': 'follow',
  '{avatar}': DEMO_AVATAR,
} satisfies TokenMap
