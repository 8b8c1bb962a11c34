import { GiftPicker } from '../gift-picker/gift-picker.tsx'

interface GiftControlProps {
  label: string
  value: { id: string; name: string }
  onChange(gift: { id: string; name: string; imageUrl: string }): void
}

const TEXTS = {
  nothingFound: 'No gifts found. The typed name will still be saved.',
  failed: 'Could not load gifts. The typed name will still be saved.',
}

/** One gift, picked or typed: the catalog may not know a gift yet, and overlays also find one by its name. */
export function GiftControl({ label, value: { id, name }, onChange }: GiftControlProps) {
  return (
    <GiftPicker
      label={label}
      placeholder="Search gift name, ID, or coin value"
      limit={12}
      sort="coin_asc"
      texts={TEXTS}
      text={name || id}
      pickedIds={[id]}
      onType={text => onChange({ id: text.trim(), name: text.trim(), imageUrl: '' })}
      onPick={gift => onChange({ id: gift.giftId, name: gift.name || gift.giftId, imageUrl: gift.imageUrl })}
    >
      <p class="hint" role="status">
        {id ? `Selected: ${name || id}` : 'Choose a gift from the saved TikTok catalog.'}
      </p>
    </GiftPicker>
  )
}
