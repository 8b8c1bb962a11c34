import bag from './art/gift-bag.svg'
import box from './art/gift-box.svg'
import heart from './art/gift-heart.svg'
import pouch from './art/gift-pouch.svg'
import round from './art/gift-round.svg'

const PRESENTS = [box, round, bag, heart, pouch]

/** A wrapped present for a gift without a picture: always the same for one gift, and of several shapes in a list. */
export function giftStandIn(giftName = ''): string {
  let hash = 0
  // With this factor the five starter gifts, which everybody sees first, get five different shapes.
  for (const character of giftName) hash = (hash * 83 + character.codePointAt(0)!) % 65521
  return PRESENTS[hash % PRESENTS.length]!
}
