import { type EngagementPayloads, isInert, type PublicViewer } from '#contracts/engagement.ts'
import type { Counts } from '#contracts/features/analytics.ts'
import { UNNAMED } from '../engagement/viewers.ts'

const MAX_NAME_LENGTH = 80

type Payloads = Pick<
  EngagementPayloads,
  'gift' | 'chat' | 'share' | 'subscribe' | 'join' | 'like' | 'roomUser'
> & {
  follow: { user: EntryViewer | null }
}
export type RecordedType = keyof Payloads
export type RecordedPayload<Type extends RecordedType> = Payloads[Type]

export type EntryViewer = Pick<PublicViewer, 'id' | 'username' | 'displayName' | 'avatarUrl'>

/** All that is kept of an event until it is added to the sums. */
export interface Entry extends Partial<Counts> {
  at: number
  viewer?: EntryViewer
  /** How many more likes the event brought to light than the viewer's own. Fewer, if some were counted before. */
  otherLikes?: number
  joins?: number
  audience?: number
}

const amount = (value: number) => (Number.isFinite(value) && value > 0 ? Math.floor(value) : 0)

const cut = (name: string) =>
  name.length > MAX_NAME_LENGTH ? [...name].slice(0, MAX_NAME_LENGTH).join('') : name

function named(user: EntryViewer | null): EntryViewer | undefined {
  if (!user?.id || (user.username === UNNAMED && user.displayName === UNNAMED)) return undefined
  const { id, username, displayName, avatarUrl } = user
  return { id, username: cut(username), displayName: cut(displayName), avatarUrl }
}

const READERS: { [Type in RecordedType]: (payload: Payloads[Type], at: number) => Entry | null } = {
  gift: ({ user, isFinal, value, repeatCount }, at) =>
    isFinal ? { at, viewer: named(user), coins: amount(value), gifts: amount(repeatCount) } : null,
  chat: ({ user, message }, at) => (message ? { at, viewer: named(user), chats: 1 } : null),
  like({ user, count, gained }, at) {
    const likes = amount(count)
    return { at, viewer: named(user), likes, otherLikes: amount(gained) - likes }
  },
  share: ({ user, count }, at) => ({ at, viewer: named(user), shares: amount(count) }),
  follow: ({ user }, at) => ({ at, viewer: named(user), follows: 1 }),
  subscribe: ({ user }, at) => ({ at, viewer: named(user), subscribes: 1 }),
  join: (_payload, at) => ({ at, joins: 1 }),
  roomUser: ({ viewers }, at) => ({ at, audience: amount(viewers) }),
}

/** Null for an event that doesn't count. */
export function entryOf<Type extends RecordedType>(
  type: Type,
  payload: Payloads[Type],
  at: number,
): Entry | null {
  return isInert(payload as object) ? null : READERS[type](payload, at)
}
