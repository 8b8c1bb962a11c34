import { expect, test } from 'vitest'
import { normalizeTimerOverlayConfig, timerOverlayDefaults } from './timer-overlay.ts'

const untouched = { ...timerOverlayDefaults, font: 'plus-jakarta-sans' }
const noShortcuts = timerOverlayDefaults.shortcuts

test.each([
  [undefined, {}],
  [{ actionOnExpiry: 'reset' }, {}],
  [{ actionOnExpiry: 'Hide', unknown: 1 }, { actionOnExpiry: 'Hide' }],
  [{ font: "'Bebas Neue', sans-serif" }, { font: 'bebas-neue' }],
  [{ textColor: ' #ABCDEF ', bgColor: '#abc' }, { textColor: '#abcdef' }],
  [{ defaultStartSeconds: 90000 }, { defaultStartSeconds: 86400 }],
  [{ defaultStartSeconds: 90.5 }, { defaultStartSeconds: 90.5 }],
  [{ defaultStartSeconds: '' }, { defaultStartSeconds: 0 }],
  [{ defaultStartSeconds: 'ten' }, {}],
  [{ enabled: 0, multiplierEnabled: 1, otherGiftsCount: false }, { otherGiftsCount: false }],
  [
    { deltas: { perCoin: '5', perLike: 1e9, other: 1 } },
    { deltas: { ...timerOverlayDefaults.deltas, perCoin: 5, perLike: 86400 } },
  ],
  [{ randomRange: { min: 10, max: 10 } }, {}],
  [{ randomRange: { min: -4000, max: 2.5 } }, { randomRange: { min: -3600, max: 2.5 } }],
  [
    { shortcuts: { startPause: 'ctrl+shift+1', add: 'F13', remove: 'Ctrl+Shift+1', stepMinutes: 2.7 } },
    { shortcuts: { ...noShortcuts, startPause: 'Ctrl+Shift+1', add: 'F13', stepMinutes: 2 } },
  ],
  [{ shortcuts: { startPause: 'Shift+A', stepMinutes: 0 } }, {}],
])('%j changes the defaults by %j', (value, changes) => {
  expect(normalizeTimerOverlayConfig(value)).toEqual({ ...untouched, ...changes })
})

const giftRules = (rules: unknown) => normalizeTimerOverlayConfig({ giftRules: rules }).giftRules
const manyGifts = (count: number, prefix = 'gift') =>
  Array.from({ length: count }, (_, index) => ({ id: `${prefix}-${index}` }))

test('a gift belongs to the first rule that lists it, and a rule without gifts goes', () => {
  const rules = [
    { seconds: 4000, gifts: [{ id: 5655, name: ' Rose ' }, { id: '5655' }, null, { name: 'no id' }] },
    { seconds: 5, gifts: [{ id: '5655' }] },
    { seconds: -5, gifts: [{ id: '5655' }, { id: '1' }] },
    { seconds: 0, gifts: [{ id: '2' }] },
    { seconds: 5, gifts: 'none' },
  ]
  expect(giftRules(rules)).toEqual([
    { seconds: 3600, gifts: [{ id: '5655', name: 'Rose' }] },
    { seconds: -5, gifts: [{ id: '1', name: '1' }] },
  ])
})

test('gifts beyond what one rule holds are free for the next, and there is room for 50 rules', () => {
  const [first, second] = giftRules([
    { seconds: 1, gifts: manyGifts(101) },
    { seconds: 2, gifts: manyGifts(101) },
  ])
  expect(first?.gifts).toHaveLength(100)
  expect(second?.gifts.map(gift => gift.id)).toEqual(['gift-100'])

  const rules = manyGifts(60).map(gift => ({ seconds: 1, gifts: [gift] }))
  expect(giftRules([{ seconds: 0, gifts: [] }, ...rules])).toHaveLength(50)
})

const triggers = (entries: unknown) => normalizeTimerOverlayConfig({ triggers: entries }).triggers
const follow = { event: 'follow' }

test('triggers that can never fire are dropped, up to 25 are kept', () => {
  const broken = [
    { seconds: 0, trigger: follow },
    { seconds: 5, trigger: { event: 'gift_min' } },
    { seconds: 5, trigger: { event: 'chat_command', command: 'dance' } },
    { seconds: 5 },
    null,
  ]
  const kept = triggers([...broken, ...Array(30).fill({ seconds: 1e6, trigger: follow, enabled: false })])
  expect(kept).toHaveLength(25)
  expect(kept[0]).toMatchObject({
    enabled: false,
    seconds: 86400,
    trigger: { event: 'follows', who: 'everyone' },
  })
})

test('every trigger has an id of its own', () => {
  const ids = ['trigger-2', 'has blank', 'ok', 'ok', undefined]
  expect(triggers(ids.map(id => ({ id, seconds: 1, trigger: follow }))).map(trigger => trigger.id)).toEqual([
    'trigger-2',
    'trigger-3',
    'ok',
    'trigger-4',
    'trigger-5',
  ])
})

test('a generated trigger id leaves a later trigger its own', () => {
  const follow = { seconds: 5, trigger: { event: 'follows' } }
  const { triggers } = normalizeTimerOverlayConfig({ triggers: [follow, { ...follow, id: 'trigger-1' }] })
  expect(triggers.map(({ id }) => id)).toEqual(['trigger-2', 'trigger-1'])
})
