import { expect, test } from 'vitest'
import { normalizeTrigger } from './trigger-rules.ts'

const common = { who: 'everyone', cooldownSeconds: 10, queueLimit: 25, topGifterCount: 1 }

test.each([
  [
    'names and fields of older files',
    { event: ' Gift_Minimum ', coins: 100 },
    { ...common, event: 'gift_min', coinThreshold: 100, maxCoinThreshold: null },
  ],
  [
    'a coin range given as text',
    { event: 'gift_min', coinThreshold: '100', maxCoinThreshold: '300' },
    { ...common, event: 'gift_min', coinThreshold: 100, maxCoinThreshold: 300 },
  ],
  [
    'a fraction without an upper bound',
    { event: 'gift_min', coinThreshold: 0.5, maxCoinThreshold: '' },
    { ...common, event: 'gift_min', coinThreshold: 0.5, maxCoinThreshold: null },
  ],
  [
    'limits below the range',
    { event: 'join', cooldownSeconds: 5, queueLimit: null, topGifterCount: -2 },
    { ...common, event: 'join', queueLimit: 1 },
  ],
  [
    'limits above the range',
    { event: 'join', cooldownSeconds: 90, queueLimit: 250, topGifterCount: 7.9 },
    { ...common, event: 'join', cooldownSeconds: 60, queueLimit: 100, topGifterCount: 7 },
  ],
  [
    'fractions of a second but no fractions of a place in the queue',
    { event: 'join', cooldownSeconds: 12.5, queueLimit: 7.9 },
    { ...common, event: 'join', cooldownSeconds: 12.5, queueLimit: 7 },
  ],
  [
    'a viewer with an at-sign',
    { type: 'follow', role: 'user', specificUser: ' @Some_Viewer ' },
    { ...common, event: 'follows', who: 'specific', specificUser: 'Some_Viewer' },
  ],
  [
    'parameters of another kind',
    { event: 'likes', minLikes: 0, coinThreshold: 100, specificGift: 'Rose', command: '!dance' },
    { ...common, event: 'likes', likeThreshold: 1, coinThreshold: 100, specificGift: 'Rose' },
  ],
  [
    'a gift chosen by id',
    { event: 'gift_specific', giftId: 5655 },
    { ...common, event: 'gift_specific', specificGiftId: '5655' },
  ],
  [
    'a command with blanks',
    { event: 'command', chatCommand: ' ！go   left ' },
    { ...common, event: 'chat_command', command: '!go left' },
  ],
])('reads %s, and reads its own result unchanged', (_, input, trigger) => {
  expect(normalizeTrigger(input)).toEqual({ ok: true, trigger, reason: 'ok' })
  expect(normalizeTrigger(trigger)).toEqual({ ok: true, trigger, reason: 'ok' })
})

function nested(levels: number): object {
  return levels === 0 ? {} : { deeper: nested(levels - 1) }
}

test('takes 12 levels below the rule', () => {
  expect(normalizeTrigger({ event: 'join', ...nested(12) }).ok).toBe(true)
})

test.each([
  [null, 'invalid-trigger'],
  [[], 'invalid-trigger'],
  [JSON.parse('{"event":"join","extra":[{"__proto__":1}]}'), 'invalid-trigger'],
  [{ event: 'join', ...nested(13) }, 'invalid-trigger'],
  [{ event: 'raid' }, 'unsupported-event'],
  [{ event: 'toString' }, 'unsupported-event'],
  [{ event: 'join', who: 'vip' }, 'unsupported-who'],
  [{ event: 'gift_min', coinThreshold: 0 }, 'missing-coin-threshold'],
  [{ event: 'gift_min', coinThreshold: 'many' }, 'missing-coin-threshold'],
  [{ event: 'gift_min', coinThreshold: 100, maxCoinThreshold: 50 }, 'invalid-coin-range'],
  [{ event: 'gift_min', coinThreshold: 100, maxCoinThreshold: 'invalid' }, 'invalid-coin-range'],
  [{ event: 'gift_min', coinThreshold: 1.5, maxCoinThreshold: 3 }, 'invalid-coin-range'],
  [{ event: 'gift_specific', specificGift: ' ' }, 'missing-specific-gift'],
  [{ event: 'chat_command', command: 'dance' }, 'missing-chat-command'],
  [{ event: 'chat_command' }, 'missing-chat-command'],
])('refuses %o as %s', (input, reason) => {
  expect(normalizeTrigger(input)).toEqual({ ok: false, trigger: null, reason })
})
