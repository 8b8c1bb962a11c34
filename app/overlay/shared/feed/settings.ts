import type { FeedSettings } from '#contracts/settings/feed.ts'

/** A section as stored or as previewed, made whole: every field is there and can be drawn with. */
export function readFeedSettings<Section extends FeedSettings>(
  stored: Partial<Section>,
  defaults: Section,
): Section {
  const { normal, moderator, superFan } = defaults.roles
  const merged = { ...defaults, ...stored }
  return {
    ...merged,
    maxMessages: Math.max(1, Number(merged.maxMessages) || defaults.maxMessages),
    fontSize: Number(merged.fontSize) || defaults.fontSize,
    usernameColor: { ...defaults.usernameColor, ...stored.usernameColor },
    notifications: { ...defaults.notifications, ...stored.notifications },
    roles: {
      normal: { ...normal, ...stored.roles?.normal },
      moderator: { ...moderator, ...stored.roles?.moderator },
      superFan: { ...superFan, ...stored.roles?.superFan },
    },
  }
}
