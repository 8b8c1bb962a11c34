import type { PublicViewer } from '#contracts/engagement.ts'
import type { CatalogGift } from '#contracts/features/catalog.ts'
import { ask } from '../ask.ts'
import { chatRow, type Deed, deedRow, type FeedRow } from './rows.ts'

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

/** A preview shows about four rows, and one that says the same thing twice looks stuck. */
let recentLines: string[] = []

export function demoChat(): FeedRow {
  const line = anyOf(LINES.filter(line => !recentLines.includes(line)))
  recentLines = [line, ...recentLines].slice(0, 4)
  return chatRow(demoViewer(), line)
}

/** Twelve likes, one of everything else. */
export const demoDeed = (deed: Deed): FeedRow => deedRow(deed, demoViewer(), 12)

export type DemoGift = Pick<CatalogGift, 'name' | 'imageUrl' | 'coinCount'>

/** Gifts for a preview: those of the catalog, or others while it has none. */
export function demoGifts(catalog: readonly CatalogGift[], others: readonly DemoGift[]): readonly DemoGift[] {
  const gifts = catalog.filter(gift => gift.name && gift.coinCount > 0)
  return gifts.length > 0 ? gifts : others
}

/** The gifts that are sent most, because they cost least; none while the catalog can't be read. */
export async function readCheapestGifts(): Promise<CatalogGift[]> {
  try {
    const { gifts } = await ask('GET /catalog/tiktok-gifts', { limit: 200 })
    return gifts
  } catch {
    return []
  }
}
