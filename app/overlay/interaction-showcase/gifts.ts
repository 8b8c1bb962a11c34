import type { CatalogGift } from '#contracts/features/catalog.ts'
import { sameName } from '#contracts/trigger-matcher.ts'
import { ask } from '../shared/ask.ts'
import { safeImgUrl } from '../shared/url-safe.ts'
import type { Card, CardGift } from './cards.ts'

/** The cheapest gifts, and those of the cards that aren't among them. What can't be read is left out. */
export async function loadCatalog(cards: readonly Card[]): Promise<CatalogGift[]> {
  const page = await ask('GET /catalog/tiktok-gifts', { limit: 200 }).catch(error => {
    console.warn('Cards show without the pictures of the catalog:', error)
  })
  if (!page) return []
  const missing = new Set(cards.flatMap(({ gift }) => gift?.id ?? []))
  for (const { giftId } of page.gifts) missing.delete(giftId)
  const answers = await Promise.allSettled(
    [...missing].map(giftId => ask('GET /catalog/tiktok-gifts/:giftId', { giftId })),
  )
  const found = answers.flatMap(answer => (answer.status === 'fulfilled' ? answer.value : []))
  return [...page.gifts, ...found].filter(gift => gift.name)
}

/** The pictures to try, in turn. */
export function resolveGiftImages(gift: CardGift, catalog: readonly CatalogGift[]): string[] {
  // By id first: several gifts share a name, and look nothing alike.
  const known =
    catalog.find(({ giftId }) => giftId === gift.id) ?? catalog.find(({ name }) => sameName(name, gift.name))
  const addresses = [gift.imageUrl, known?.imageUrl, ...(known?.imageUrls ?? [])]
  return [...new Set(addresses.map(address => safeImgUrl(address)).filter(Boolean))]
}
