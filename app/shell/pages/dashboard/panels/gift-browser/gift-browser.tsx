import { useEffect, useRef, useState } from 'preact/hooks'
import type { CatalogGift, CatalogMeta, GiftPage } from '../../../../../contracts/catalog.ts'
import { desktop } from '../../../shared/desktop-api.ts'
import { getJson, postJson } from '../../../shared/local-server.ts'
import { toast } from '../../toast.ts'
import { count, describeRefresh } from './describe-gift.ts'
import { GiftCard } from './gift-card.tsx'

const SORTS = {
  coin_asc: 'Value Ascending',
  coin_desc: 'Value Descending',
  name_asc: 'Name A-Z',
  recent_seen: 'Recently Seen',
  recent_updated: 'Recently Updated',
}

const SOURCES = {
  '': 'All Gifts',
  full_catalog: 'Full Catalog',
  seen: 'Seen Here',
  seeded: 'Starter Gifts',
  missing_image: 'Missing Art',
}

const PAGE_SIZE = 120
const SEARCH_PAUSE_MS = 180
const NO_FILTERS = { q: '', sort: 'coin_asc', source: '' }

interface Catalog {
  gifts: CatalogGift[]
  matched: number
  meta: CatalogMeta
}

const errorText = (error: unknown, otherwise: string) =>
  (error instanceof Error && error.message) || otherwise

function Options({ options }: { options: Record<string, string> }) {
  return Object.entries(options).map(([value, label]) => (
    <option value={value} key={value}>
      {label}
    </option>
  ))
}

/** Loads when the streamer first opens it, and again at every visit. */
export function GiftBrowserPanel({ visits }: { visits: number }) {
  const [filters, setFilters] = useState(NO_FILTERS)
  const [catalog, setCatalog] = useState<Catalog | null>(null)
  const [refreshing, setRefreshing] = useState(false)
  const [savingArt, setSavingArt] = useState(false)
  // Loads may overlap; only the newest one is drawn.
  const newestLoad = useRef(0)

  async function load(after: CatalogGift[] = []) {
    newestLoad.current += 1
    const thisLoad = newestLoad.current
    const query = new URLSearchParams({
      limit: `${PAGE_SIZE}`,
      offset: `${after.length}`,
      sort: filters.sort,
    })
    if (filters.q.trim()) query.set('q', filters.q.trim())
    if (filters.source) query.set('source', filters.source)
    try {
      const [page, meta] = await Promise.all([
        getJson<GiftPage>(`/catalog/tiktok-gifts?${query}`),
        getJson<CatalogMeta>('/catalog/tiktok-gifts/meta'),
      ])
      if (thisLoad === newestLoad.current) {
        setCatalog({ gifts: [...after, ...page.gifts], matched: page.total, meta })
      }
    } catch {
      if (thisLoad !== newestLoad.current) return
      const refreshedAt = Date.now()
      const lastRefresh = { status: 'error' as const, refreshedAt, giftCount: 0, errorMessage: '' }
      setCatalog(last => ({
        gifts: [],
        matched: last?.matched ?? 0,
        meta: { total: 0, seen: 0, seeded: 0, missingImages: 0, lastRefresh },
      }))
      toast('Could not load gifts right now', 'error')
    }
  }

  const searchedFor = useRef(filters.q)
  useEffect(() => {
    if (visits === 0) return
    const pause = filters.q && filters.q !== searchedFor.current ? SEARCH_PAUSE_MS : 0
    searchedFor.current = filters.q
    const timer = setTimeout(() => load(), pause)
    return () => clearTimeout(timer)
  }, [filters, visits])

  async function refresh() {
    setRefreshing(true)
    try {
      const { giftCount } = await postJson<{ giftCount: number }>('/catalog/tiktok-gifts/refresh')
      toast(`Catalog refreshed: ${count(giftCount)} gifts`, 'success', 3600)
    } catch (error) {
      toast(errorText(error, 'Refresh failed'), 'error', 4600)
    }
    setRefreshing(false)
    await load()
  }

  async function test(gift: CatalogGift) {
    try {
      await postJson('/engagement/test/gift', { giftId: gift.id })
      toast(`Ta-da! ${gift.name} flew across your overlays`, 'success')
      await load()
    } catch {
      toast('Gift test failed', 'error')
    }
  }

  async function saveArt(gift: CatalogGift) {
    if (savingArt) return
    setSavingArt(true)
    try {
      if (!desktop) throw new Error('Save dialog is unavailable.')
      const saved = await desktop.saveGiftArt(gift.id)
      if (saved.status === 'ok') toast(`Saved ${saved.name} to ${saved.filePath}`, 'success', 5600)
      else toast('Download canceled', 'default', 2400)
    } catch (error) {
      toast(errorText(error, 'Could not download gift art'), 'error', 4600)
    }
    setSavingArt(false)
  }

  const filter = (change: Partial<typeof NO_FILTERS>) => setFilters({ ...filters, ...change })
  const shown = catalog?.gifts.length ?? 0

  return (
    <>
      <header class="panel-head">
        <div>
          <h1>Gift Browser</h1>
          <p class="soft">
            Browse TikTok gifts by art, value, and what Zintra has learned from your streams. Pretty first,
            practical always.
          </p>
        </div>
        <button type="button" class="button primary" disabled={refreshing} onClick={refresh}>
          {refreshing ? 'Refreshing...' : 'Refresh Catalog'}
        </button>
      </header>
      <div class="gift-filters">
        <input
          class="field"
          type="search"
          aria-label="Search"
          placeholder="Search gift name, ID, or coin count"
          value={filters.q}
          onInput={event => filter({ q: event.currentTarget.value })}
        />
        <select
          class="field"
          aria-label="Sort"
          value={filters.sort}
          onChange={event => filter({ sort: event.currentTarget.value })}
        >
          <Options options={SORTS} />
        </select>
        <select
          class="field"
          aria-label="Show"
          value={filters.source}
          onChange={event => filter({ source: event.currentTarget.value })}
        >
          <Options options={SOURCES} />
        </select>
        <button type="button" class="button quiet" onClick={() => setFilters(NO_FILTERS)}>
          Clear Filters
        </button>
      </div>
      <div class="pills gift-summary" aria-live="polite">
        {catalog ? (
          <>
            <span class="pill">{count(catalog.meta.total)} saved gifts</span>
            <span class="pill">{count(catalog.meta.seen)} seen here</span>
            <span class="pill">{count(catalog.matched)} matched</span>
            <span class="pill">{count(shown)} showing</span>
            <span class="pill">{describeRefresh(catalog.meta.lastRefresh)}</span>
          </>
        ) : (
          <span class="pill">Catalog waking up...</span>
        )}
      </div>
      <div class="gift-grid">
        {catalog?.gifts.map(gift => (
          <GiftCard
            key={gift.id}
            gift={gift}
            saving={savingArt}
            onTest={() => test(gift)}
            onSaveArt={() => saveArt(gift)}
          />
        ))}
      </div>
      {catalog && shown === 0 && (
        <p class="empty">
          No gifts yet. Add your TikTok username, refresh the catalog, or let Zintra learn gifts during a
          live.
        </p>
      )}
      {catalog && shown < catalog.matched && (
        <button type="button" class="button load-more" onClick={() => load(catalog.gifts)}>
          Load More Gifts ({shown}/{catalog.matched})
        </button>
      )}
    </>
  )
}
