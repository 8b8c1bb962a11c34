import { useEffect, useReducer, useRef, useState } from 'preact/hooks'
import type { CatalogGift, CatalogMeta } from '#contracts/features/catalog.ts'
import { toast } from '../../../shared/controls/toast.ts'
import { ask } from '../../../shared/local-server.ts'

const PAGE_SIZE = 120
const SEARCH_PAUSE_MS = 180

export const NO_FILTERS = { q: '', sort: 'coin_asc', source: '' }

export type GiftFilters = typeof NO_FILTERS

interface GiftList {
  gifts: CatalogGift[]
  matched: number
  /** How many there are to load: after a failure still the number from before, so that loading can be tried again. */
  available: number
  meta: CatalogMeta
  failed?: true
}

const NO_META: CatalogMeta = { total: 0, seen: 0, seeded: 0, missingImages: 0, lastRefresh: null }

/** The part of the catalog that the filters ask for, a page at a time. Null until the first answer. */
export function useGifts(filters: GiftFilters, visits: number) {
  const [list, setList] = useState<GiftList | null>(null)
  const [reloads, reload] = useReducer<number, void>(count => count + 1, 0)
  const searchedFor = useRef(filters.q)
  // Loads may overlap; only the newest one is drawn.
  const newestLoad = useRef(0)

  async function load(before: CatalogGift[]) {
    newestLoad.current += 1
    const thisLoad = newestLoad.current
    const query = { ...filters, q: filters.q.trim(), limit: PAGE_SIZE, offset: before.length }
    try {
      const [{ gifts, total }, meta] = await Promise.all([
        ask('GET /catalog/tiktok-gifts', query),
        ask('GET /catalog/tiktok-gifts/meta').catch(() => NO_META),
      ])
      if (thisLoad !== newestLoad.current) return
      setList({ gifts: [...before, ...gifts], matched: total, available: total, meta })
    } catch {
      if (thisLoad !== newestLoad.current) return
      const lastRefresh = {
        status: 'error',
        refreshedAt: Date.now(),
        giftCount: 0,
        errorMessage: '',
      } as const
      const meta = { ...NO_META, lastRefresh }
      setList(last => ({ gifts: [], matched: 0, available: last?.available ?? 0, meta, failed: true }))
      toast('Could not load gifts right now', 'error')
    }
  }

  useEffect(() => {
    if (visits === 0) return
    const pause = filters.q && filters.q !== searchedFor.current ? SEARCH_PAUSE_MS : 0
    searchedFor.current = filters.q
    const timer = setTimeout(load, pause, [])
    return () => clearTimeout(timer)
  }, [filters, visits, reloads])

  return { list, reload, loadMore: () => load(list?.gifts ?? []) }
}
