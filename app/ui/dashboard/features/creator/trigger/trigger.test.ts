import { expect, test } from 'vitest'
import { MOST_LIKES_AT_ONCE } from '#contracts/trigger-rules.ts'
import { designTriggerError, giftCoinRangeError, triggerForEvent, triggerWarning } from './trigger.ts'

const BAD_MIN = 'Minimum coins must be a positive whole number.'
const BAD_MAX = 'Maximum coins must be a positive whole number or left empty.'

test.each([
  ['100', null, ''],
  [100, '', ''],
  [100, '100', ''],
  [0, null, BAD_MIN],
  ['2.5', null, BAD_MIN],
  [null, 5, BAD_MIN],
  [2 ** 53, null, BAD_MIN],
  [1, 0, BAD_MAX],
  [1, 'invalid', BAD_MAX],
  ['100', '99', 'Maximum coins must be at least the minimum.'],
])('a coin range from %j to %j: %j', (coinThreshold, maxCoinThreshold, error) => {
  expect(giftCoinRangeError({ event: 'gift_min', coinThreshold, maxCoinThreshold })).toBe(error)
  expect(giftCoinRangeError({ event: 'gift', coinThreshold, maxCoinThreshold })).toBe('')
})

test('an event finds its settings again, but for the coin maximum', () => {
  const range = triggerForEvent({ coinThreshold: '250', maxCoinThreshold: 500, command: '!hi' }, 'gift_min')
  expect(range).toMatchObject({ coinThreshold: 250, maxCoinThreshold: 500 })
  const command = triggerForEvent(range, 'chat_command')
  expect(command.command).toBe('!hi')
  expect(triggerForEvent(command, 'gift_min')).toMatchObject({ coinThreshold: 250, maxCoinThreshold: null })
  expect(triggerForEvent({ coinThreshold: 'invalid' }, 'gift_min').coinThreshold).toBe(100)
})

test('more likes than TikTok reports at a time are warned of, not refused, and not chosen by us', () => {
  const tooMany = { event: 'likes', likeThreshold: 10_000 } as const
  expect(triggerWarning(tooMany)).toContain('at most 15 likes')
  expect(designTriggerError(tooMany)).toBe('')
  for (const likeThreshold of [10_000, MOST_LIKES_AT_ONCE, undefined])
    expect(triggerWarning(triggerForEvent({ event: 'gift', likeThreshold }, 'likes'))).toBe('')
})
