import type { CatalogGift, GiftPage } from '../../contracts/catalog.ts'
import type { PublicViewer } from '../../contracts/engagement.ts'
import type { FeedSettings } from '../../contracts/settings/feed.ts'
import { type ChatRow, isShown, NOTICES, type NoticeKind, type NoticeRow } from './rows.ts'

/** What previews show in place of a live room. */

const viewer = (username: string, role: Partial<PublicViewer> = {}): PublicViewer => ({
  id: username,
  username,
  displayName: username,
  avatarUrl: '',
  platform: 'tiktok',
  ...role,
})

const VIEWERS = [
  viewer('lunafox'),
  viewer('MiloKeepsOrder', { isModerator: true }),
  viewer('sunny_side', { isSubscriber: true }),
  viewer('pixelpaula'),
  viewer('deniz1907'),
  viewer('WaveRiderJo', { isSubscriber: true }),
]

const LINES = [
  "LFG let's gooo",
  'first time catching the live!',
  'how did you set that up?',
  'this overlay looks clean',
  'gm chat 🌞',
  'incoming raid wave',
  'this is my favorite stream',
  'try the new map',
]

export function anyOf<Item>(items: readonly Item[]): Item {
  return items[Math.floor(Math.random() * items.length)]!
}

export const demoViewer = () => anyOf(VIEWERS)

export function demoChat(): ChatRow {
  return { kind: 'chat', user: demoViewer(), message: anyOf(LINES) }
}

export function demoNotice(kind: NoticeKind): NoticeRow {
  return { kind, user: demoViewer(), text: NOTICES[kind].text(12) }
}

/** The kinds that this feed shows now, in the order in which the demo goes through them. */
export function shownKinds<Kind extends NoticeKind | 'gift'>(
  cycle: readonly Kind[],
  settings: FeedSettings,
): Kind[] {
  return cycle.filter(kind => isShown(kind, settings))
}

export type DemoGift = Pick<CatalogGift, 'name' | 'imageUrl' | 'coinCount'>

/** The cheapest gifts of the catalog; none while it can't be read. */
export async function readDemoGifts(): Promise<DemoGift[]> {
  try {
    const response = await fetch('/catalog/tiktok-gifts?limit=200')
    const { gifts }: GiftPage = await response.json()
    return gifts.filter(gift => gift.name && gift.coinCount > 0)
  } catch {
    return []
  }
}
