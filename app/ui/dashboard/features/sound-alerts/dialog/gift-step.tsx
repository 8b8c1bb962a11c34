import { useState } from 'preact/hooks'
import type { CatalogGift } from '#contracts/features/catalog.ts'
import type { SoundAlertFields } from '#contracts/settings/sound-alert-trigger.ts'
import { safeImgUrl } from '#overlay/shared/url-safe.ts'
import { Button } from '../../../../shared/controls/button.tsx'
import { Segmented } from '../../../../shared/controls/segmented.tsx'
import { TextField } from '../../../../shared/controls/text-field.tsx'
import { GiftPicker, GiftPicture } from '../../../../shared/gift-picker/gift-picker.tsx'
import { giftTitle } from '../summary.ts'

const GIFT_RESULT_LIMIT = 60

/** The range is applied to one answer of the catalog, so each is looked for from its nearer end. */
const PRICE_CHIPS = [
  { value: 'all', label: 'All', min: 0, max: Number.POSITIVE_INFINITY, sort: 'coin_asc' },
  { value: 'low', label: 'Under 100', min: 0, max: 99, sort: 'coin_asc' },
  { value: 'mid', label: '100–999', min: 100, max: 999, sort: 'coin_asc' },
  { value: 'high', label: '1K–4.9K', min: 1000, max: 4999, sort: 'coin_desc' },
  { value: 'top', label: '5K+', min: 5000, max: Number.POSITIVE_INFINITY, sort: 'coin_desc' },
] as const

const TEXTS = {
  nothingFound: 'No gifts found. Gifts you have received show up here, or type a gift name below.',
}

type Gift = SoundAlertFields['gift']

const NO_GIFT: Gift = { giftId: null, giftName: null, giftIcon: null }

export function GiftStep({ gift, onChange }: { gift: Gift; onChange(gift: Gift): void }) {
  const [search, setSearch] = useState('')
  const [typedName, setTypedName] = useState('')
  const [price, setPrice] = useState<(typeof PRICE_CHIPS)[number]['value']>('all')
  const { min, max, sort } = PRICE_CHIPS.find(chip => chip.value === price)!
  const title = giftTitle(gift)

  function narrow(found: CatalogGift[]) {
    const gifts = found.filter(({ coinCount }) => coinCount >= min && coinCount <= max)
    if (gifts.length === 0) return { gifts, note: 'No gifts in that price range.' }
    if (gifts.length <= GIFT_RESULT_LIMIT) return { gifts }
    return {
      gifts: gifts.slice(0, GIFT_RESULT_LIMIT),
      note: 'Showing the first 60. Search to narrow it down.',
    }
  }

  function choose(chosen: Gift) {
    setTypedName('')
    onChange(chosen)
  }

  function typeName(text: string) {
    setTypedName(text)
    if (text.trim()) onChange({ ...NO_GIFT, giftName: text.trim() })
  }

  return (
    <>
      <div class="chosen-gift">
        <span class="soft">Gift</span>
        {title ? (
          <>
            <GiftPicture address={gift.giftIcon} name={title} />
            <b>{title}</b>
            <Button small kind="quiet" onClick={() => choose(NO_GIFT)}>
              Clear
            </Button>
          </>
        ) : (
          <span class="hint">No gift picked yet.</span>
        )}
      </div>
      <GiftPicker
        hideLabel
        label="Search gifts"
        placeholder="Search gifts you have seen"
        limit={500}
        sort={sort}
        narrow={narrow}
        texts={TEXTS}
        text={search}
        pickedIds={gift.giftId ? [gift.giftId] : []}
        onType={setSearch}
        onPick={({ giftId, name, imageUrl }) =>
          choose({ giftId, giftName: name || null, giftIcon: safeImgUrl(imageUrl) || null })
        }
      >
        <Segmented<typeof price>
          hideLabel
          label="Price"
          options={PRICE_CHIPS}
          value={price}
          onChange={setPrice}
        />
      </GiftPicker>
      <TextField
        label="Or type a gift name"
        placeholder="Gift name"
        hint="Matches gifts by name when you cannot find it above."
        maxLength={120}
        value={typedName}
        onChange={typeName}
      />
    </>
  )
}
