import { expect, test } from 'vitest'
import type { CreatorLayer, CreatorTrigger, LayerType } from '#contracts/features/creator.ts'
import { countLayers, timeAgo, webhookTriggerText } from './texts.ts'

const NOW = new Date(2026, 5, 16, 12).getTime()

test.each([
  [-500, 'just now'],
  [59, 'just now'],
  [60, '1m ago'],
  [3599, '59m ago'],
  [3600, '1h ago'],
  [7 * 86_400 - 1, '6d ago'],
  [7 * 86_400, expect.stringMatching(/^\D*9\D*$/)],
])('a save %i seconds ago', (seconds, text) => {
  expect(timeAgo(NOW - seconds * 1000, NOW)).toEqual(text)
})

test.each<[LayerType[], string]>([
  [[], '0 layers'],
  [['audio'], '1 layer · 1 audio'],
  [['text', 'giftImage', 'audio', 'image'], '4 layers · 1 text, 1 image, 1 gift image'],
])('sums up the layers %j', (types, text) => {
  expect(countLayers(types.map((type): CreatorLayer => ({ id: type, type })))).toBe(text)
})

test.each<[CreatorTrigger, string]>([
  [{ event: 'gift_min', coinThreshold: 100, maxCoinThreshold: '' }, 'Gift ≥ 100 coins'],
  [{ event: 'gift_min', coinThreshold: 100, maxCoinThreshold: 500 }, 'Gift 100–500 coins'],
  [{}, 'Webhook'],
])('names the trigger %j', (trigger, text) => {
  expect(webhookTriggerText(trigger)).toBe(text)
})
