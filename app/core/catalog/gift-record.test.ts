import { expect, test } from 'vitest'
import type { LiveGift } from '../engagement/live-records.ts'
import { collectImageUrls, readListedGift, readLiveGift } from './gift-record.ts'

test.each([
  [
    { giftId: 1, giftName: 'Rose', diamondCount: null, extendedGiftInfo: { diamond_count: 5 } },
    { name: 'Rose', coinCount: 0 },
  ],
  [{ giftId: 1, diamondCount: 'many', extendedGiftInfo: { coins: '5' } }, { coinCount: 5 }],
  [
    { giftId: 1, extendedGiftInfo: { name: 'Rose', diamond_count: 3 } },
    { name: 'Rose', coinCount: 3 },
  ],
])('reads the gift of the message %o', (message, expected) => {
  expect(readLiveGift(message as LiveGift)).toMatchObject(expected)
})

test('reads an entry of the list', () => {
  const entry = { id: 5, describe: ' sent it ', diamond_count: 3 }
  expect(readListedGift(entry)).toMatchObject({ giftId: '5', name: '', description: 'sent it', coinCount: 3 })
})

test('finds each usable picture once, however deep', () => {
  const image = { url_list: ['https://a.example/1', ' https://a.example/2 ', 'https://a.example/1'] }
  const circular: Record<string, unknown> = { icon: image }
  circular.image = circular
  expect(
    collectImageUrls('ftp://a.example/x', '/relative.png', ' ', null, 7, 'javascript:alert(1)', circular),
  ).toEqual(['https://a.example/1', 'https://a.example/2'])
})
