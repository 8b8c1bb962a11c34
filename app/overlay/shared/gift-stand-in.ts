import bag from './art/gift-bag.svg'
import box from './art/gift-box.svg'
import heart from './art/gift-heart.svg'
import pouch from './art/gift-pouch.svg'
import round from './art/gift-round.svg'

const PRESENTS = [box, round, bag, heart, pouch]

/** A wrapped present for a gift without a picture: always the same for one gift, and of several shapes in a list. */
export function giftStandIn(giftName = ''): string {
  let sum = 0
  for (const character of giftName) sum += character.codePointAt(0)!
  return PRESENTS[sum % PRESENTS.length]!
}
