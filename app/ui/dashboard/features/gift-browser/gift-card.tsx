import { useState } from 'preact/hooks'
import type { CatalogGift } from '#contracts/features/catalog.ts'
import coin from '#overlay/shared/art/coin.svg'
import { giftStandIn } from '#overlay/shared/gift-stand-in.ts'
import { Button, IconButton } from '../../../shared/controls/button.tsx'
import { count, describeSource } from './describe-gift.ts'

interface GiftCardProps {
  gift: CatalogGift
  saving: boolean
  onTest(): void
  onSaveArt(): void
}

export function GiftCard({ gift, saving, onTest, onSaveArt }: GiftCardProps) {
  const [brokenPicture, setBrokenPicture] = useState('')
  return (
    <article class="gift-card">
      <div class="gift-art">
        {!gift.imageUrl || gift.imageUrl === brokenPicture ? (
          <img class="gift-placeholder" src={giftStandIn(gift.name)} alt="" />
        ) : (
          <img
            src={gift.imageUrl}
            alt={gift.name}
            loading="lazy"
            onError={() => setBrokenPicture(gift.imageUrl)}
          />
        )}
      </div>
      <h3 title={gift.name}>{gift.name}</h3>
      <p class="gift-value">
        <img src={coin} alt="" />
        {count(gift.coins)} {gift.coins === 1 ? 'Coin' : 'Coins'}
        <span>ID {gift.id}</span>
      </p>
      <p class="hint">{describeSource(gift)}</p>
      <div class="gift-actions">
        <Button onClick={onTest}>Test</Button>
        {gift.imageUrl && (
          <IconButton icon="download" label="Download" busy={saving} disabled={saving} onClick={onSaveArt} />
        )}
      </div>
    </article>
  )
}
