import type { PublicViewer } from '#contracts/engagement.ts'
import type { FeedSettings } from '#contracts/settings/feed.ts'

function roleOf(viewer: PublicViewer): keyof FeedSettings['roles'] {
  if (viewer.isModerator) return 'moderator'
  return viewer.isTeamMember || viewer.isSubscriber ? 'superFan' : 'normal'
}

/** Taken from the handle, so that a viewer keeps the colour from stream to stream. */
function hashHue(username: string): number {
  let hash = 0
  for (let index = 0; index < username.length; index++) {
    hash = (Math.imul(hash, 31) + username.charCodeAt(index)) >>> 0
  }
  return hash % 360
}

export function nameColor(viewer: PublicViewer, { roles, usernameColor }: FeedSettings): string {
  const role = roleOf(viewer)
  if (role !== 'normal') return roles[role].usernameColor
  if (usernameColor.mode === 'custom') return usernameColor.custom
  return `hsl(${hashHue(viewer.username ?? '')}, 72%, 66%)`
}

export function textColor(viewer: PublicViewer, { roles }: FeedSettings): string {
  return roles[roleOf(viewer)].textColor
}
