import './gift-picker.css'
import type { ComponentChildren } from 'preact'
import { useRef, useState } from 'preact/hooks'
import type { CatalogGift, GiftSort } from '#contracts/features/catalog.ts'
import coin from '#overlay/shared/art/coin.svg'
import { giftStandIn } from '#overlay/shared/gift-stand-in.ts'
import { safeImgUrl } from '#overlay/shared/url-safe.ts'
import { EmptyState } from '../controls/empty-state.tsx'
import type { FieldProps } from '../controls/field.tsx'
import { TextField } from '../controls/text-field.tsx'
import { useGiftSearch } from './use-gift-search.ts'

const USUAL_TEXTS = {
  loading: 'Looking for gifts...',
  nothingFound: 'No gifts found.',
  failed: 'Cannot load gifts right now.',
}

interface GiftPickerProps extends FieldProps {
  /** What stands in the search box. Putting the name of a picked gift there starts no new search. */
  text: string
  onType(text: string): void
  onPick(gift: CatalogGift): void
  pickedIds?: readonly string[]
  /** For a choice that is known by its name alone. */
  pickedName?: string
  placeholder?: string
  maxLength?: number
  /** How many gifts are asked for. */
  limit?: number
  /** Unless given: the cheapest first for a search, and the most recently updated without one. */
  sort?: GiftSort
  /** Which of the gifts that were found are shown, and a line about the rest. */
  narrow?(found: CatalogGift[]): { gifts: CatalogGift[]; note?: string }
  texts?: Partial<typeof USUAL_TEXTS>
  /** Stands between the search box and the gifts: the choice so far, or filters. */
  children?: ComponentChildren
}

export function GiftPicture({ address, name }: { address: string | null; name: string }) {
  const [broken, setBroken] = useState('')
  const safe = safeImgUrl(address)
  if (!safe || safe === broken) return <img class="gift-picture" src={giftStandIn(name)} alt="" />
  return (
    <img
      class="gift-picture"
      src={safe}
      alt=""
      loading="lazy"
      referrerpolicy="no-referrer"
      onError={() => setBroken(safe)}
    />
  )
}

/** A search box over the saved gift catalog. What a pick or a typed name means is its owner's to say. */
export function GiftPicker(props: GiftPickerProps) {
  const {
    text,
    onType,
    onPick,
    pickedIds = [],
    pickedName,
    limit = 24,
    sort,
    narrow,
    texts: ownTexts,
    children,
    ...field
  } = props
  const texts = { ...USUAL_TEXTS, ...ownTexts }
  const lastPick = useRef<{ name: string; foundBy: string }>(undefined)
  if (lastPick.current?.name !== text) lastPick.current = undefined
  const q = lastPick.current?.foundBy ?? text.trim()
  const { found, retry } = useGiftSearch({
    limit,
    sort: sort ?? (q ? 'coin_asc' : 'recent_updated'),
    q: q || undefined,
  })

  function pick(gift: CatalogGift) {
    lastPick.current = { name: gift.name, foundBy: q }
    onPick(gift)
  }

  function results() {
    if (found === 'loading') return <EmptyState state="loading" title={texts.loading} />
    if (found === 'failed') return <EmptyState state="failed" title={texts.failed} onRetry={retry} />
    if (found.length === 0) return <EmptyState state="nothing-found" title={texts.nothingFound} />
    const { gifts, note } = narrow?.(found) ?? { gifts: found }
    return (
      <>
        <div class="gift-choices">
          {gifts.map(gift => (
            <button
              type="button"
              key={gift.giftId}
              title={gift.name}
              disabled={field.disabled}
              aria-pressed={pickedIds.includes(gift.giftId) || gift.name === pickedName}
              onClick={() => pick(gift)}
            >
              <GiftPicture address={gift.imageUrl} name={gift.name} />
              <span>
                <b>{gift.name || gift.giftId}</b>
                <small>
                  <img src={coin} alt="" />
                  {gift.coinCount.toLocaleString()} {gift.coinCount === 1 ? 'coin' : 'coins'}
                </small>
              </span>
            </button>
          ))}
        </div>
        {note && <p class="hint">{note}</p>}
      </>
    )
  }

  return (
    <div class="gift-picker">
      <TextField {...field} type="search" value={text} onChange={onType} />
      {children}
      {results()}
    </div>
  )
}
