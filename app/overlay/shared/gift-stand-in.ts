import bag from './art/gift-bag.svg'
import box from './art/gift-box.svg'
import heart from './art/gift-heart.svg'
import pouch from './art/gift-pouch.svg'
import round from './art/gift-round.svg'
import flameHeart from './art/gifts/flame-heart.svg'
import kiss from './art/gifts/kiss.svg'
import loveLetter from './art/gifts/love-letter.svg'
import notes from './art/gifts/notes.svg'
import rose from './art/gifts/rose.svg'

/** The gifts that every room knows, which have no picture until the first one has been sent. */
const DRAWN = new Map([
  ['rose', rose],
  ['flame heart', flameHeart],
  ['tiktok', notes],
  ['love you so much', loveLetter],
  ['blow a kiss', kiss],
])
const PRESENTS = [box, round, bag, heart, pouch]

/** Our drawing of the gift itself. */
export const drawnGift = (giftName: string) => DRAWN.get(giftName.toLowerCase())

/** For a gift without a picture. A wrapped present is always the same for one gift, and of several shapes in a list. */
export function giftStandIn(giftName = ''): string {
  let hash = 0
  for (const character of giftName) hash = (hash * 83 + character.codePointAt(0)!) % 65521
  return drawnGift(giftName) ?? PRESENTS[hash % PRESENTS.length]!
}
