import type { CatalogGift, CatalogMeta } from '#contracts/features/catalog.ts'
import { isolated } from '#overlay/shared/isolated.ts'

export const count = (value: number) => value.toLocaleString()

/** Where a gift is known from, strongest knowledge first. */
export function describeSource(gift: CatalogGift): string {
  if (gift.seenCount > 0) {
    const day = gift.lastSeenAt
      ? isolated(new Date(gift.lastSeenAt).toLocaleDateString(undefined, { month: 'short', day: 'numeric' }))
      : null
    const hits = `${gift.seenCount} live ${gift.seenCount === 1 ? 'hit' : 'hits'}`
    return `${day ? `Seen ${day}` : 'Not seen here yet'} · ${hits}`
  }
  if (gift.lastSource === 'available_gifts') return 'From TikTok catalog'
  return gift.isSeeded ? 'Starter gift' : 'Saved gift'
}

export function describeRefresh(refresh: CatalogMeta['lastRefresh']): string {
  if (!refresh) return 'Using saved starter catalog'
  const time = new Date(refresh.refreshedAt).toLocaleString()
  return `${refresh.status === 'ok' ? 'Refreshed' : 'Last refresh failed'} ${time}`
}
