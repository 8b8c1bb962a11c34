import { expect, test } from 'vitest'
import { collectImageUrls, normalizeGift } from './gift-record.ts'

test.each([
  [{ giftId: 1, name: 'Rose', diamondCount: null, coins: 5 }, { coinCount: 0 }],
  [{ giftId: 1, diamondCount: 'many', coins: '5' }, { coinCount: 5 }],
  [
    { giftId: 1, extendedGiftInfo: { name: 'Rose', diamond_count: 3 } },
    { name: 'Rose', coinCount: 3 },
  ],
  [
    { giftId: 1, giftDetails: { giftName: 'Rose', diamondCount: 3 } },
    { name: 'Rose', coinCount: 3 },
  ],
  [
    { id: 5, describe: ' sent it ' },
    { giftId: '5', name: '', description: 'sent it' },
  ],
])('reads %o', (raw, expected) => {
  expect(normalizeGift(raw)).toMatchObject(expected)
})

test('finds each usable picture once, however deep', () => {
  const image = { url_list: ['https://a.example/1', ' https://a.example/2 ', 'https://a.example/1'] }
  const circular: Record<string, unknown> = { icon: image }
  circular.image = circular
  expect(
    collectImageUrls('ftp://a.example/x', '/relative.png', ' ', null, 7, 'javascript:alert(1)', circular),
  ).toEqual(['https://a.example/1', 'https://a.example/2'])
})
