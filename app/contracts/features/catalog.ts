/** The gift catalog as the local server answers it to pages. */

export interface CatalogGift {
  giftId: string
  id: string
  name: string
  description: string
  /** Coins for a single gift. */
  coinCount: number
  coins: number
  /** The first of `imageUrls`; empty when no picture is known. */
  imageUrl: string
  imageUrls: string[]
  originalSource: GiftSource
  lastSource: GiftSource
  /** Times in epoch milliseconds; null until it happened. Seen means: sent in the streamer's own live rooms. */
  firstSeenAt: number | null
  lastSeenAt: number | null
  lastCatalogRefreshAt: number | null
  seenCount: number
  isSeeded: boolean
  isActive: boolean
  updatedAt: number
}

export type GiftSource = 'seed' | 'live_event' | 'available_gifts'

export type GiftFilter = 'seen' | 'seeded' | 'missing_image' | 'full_catalog'

export type GiftSort = 'coin_asc' | 'coin_desc' | 'name_asc' | 'name_desc' | 'recent_seen' | 'recent_updated'

/** Query of the gift list. Values outside the tables above filter nothing and sort by coins. */
export interface GiftQuery {
  q?: string
  source?: string
  sort?: string
  limit?: string | number
  offset?: string | number
}

export interface GiftPage {
  gifts: CatalogGift[]
  /** Gifts that match, on whatever page. */
  total: number
  limit: number
  offset: number
}

export interface CatalogRefresh {
  refreshedAt: number
  giftCount: number
  status: 'ok' | 'error'
  errorMessage: string
}

export interface CatalogMeta {
  total: number
  seen: number
  seeded: number
  missingImages: number
  lastRefresh: CatalogRefresh | null
}

export interface CatalogApi {
  'GET /catalog/tiktok-gifts': (query?: GiftQuery) => GiftPage
  'GET /catalog/tiktok-gifts/meta': () => CatalogMeta
  'GET /catalog/tiktok-gifts/:giftId': () => CatalogGift
  'POST /catalog/tiktok-gifts/refresh': () => { status: 'ok'; giftCount: number; meta: CatalogMeta }
}
