/*
 * Runs sound alerts through `normalizeSoundAlerts` in its two modes. Without options it acts as a
 * save, and the first problem throws. With `soundIds` and `onDropped` it acts as a load: an alert
 * that does not fit is reported and left out while the others stay. `rule` builds a valid alert to
 * vary, and `save` feeds alerts through the strict mode, so a row states only what it is about.
 */
import { expect, test } from 'vitest'
import { normalizeSoundAlerts } from './sound-alerts.ts'

/**
 * The change replaces whole keys: a row with its own `trigger` or `sound` inherits nothing of the
 * one here.
 */
const rule = (change: object) => ({
  id: 'a',
  enabled: true,
  trigger: { kind: 'follow' },
  sound: { soundId: 'horn', volume: 50 },
  ...change,
})

const save = (...rules: unknown[]) => normalizeSoundAlerts({ rules }).rules

test('an alert is stored with every field that its event has', () => {
  expect(save(rule({ extra: 1 }))).toEqual([
    {
      id: 'a',
      enabled: true,
      origin: null,
      trigger: { kind: 'follow', usernames: [] },
      sound: { soundId: 'horn', volume: 50 },
      limits: { viewerCooldownSec: 0, globalCooldownSec: 0, comboMode: 'end', maxPlaysPerCombo: 0 },
    },
  ])
})

// Fields foreign to the kind are dropped: `usernames` of a battle, `coinsMin` of a chest. A
// maximum of 0 means none, and an id given as a number is stored as text.
test.each([
  [
    { kind: ' follow ', usernames: '@Alice, bob  bob' },
    { kind: 'follow', usernames: ['alice', 'bob'] },
  ],
  [{ kind: 'battle_win', usernames: ['alice'] }, { kind: 'battle_win' }],
  [
    { kind: 'any_gift', coinsMax: 0 },
    { kind: 'any_gift', coinsMin: 0, coinsMax: null, valueMode: 'unit', usernames: [] },
  ],
  [
    { kind: 'treasure_chest', diamondsMax: 0, coinsMin: 5 },
    { kind: 'treasure_chest', diamondsMin: null, diamondsMax: null, usernames: [] },
  ],
  [
    { kind: 'gift', giftId: 5655, giftIcon: 'javascript:alert(1)' },
    { kind: 'gift', giftId: '5655', giftName: null, giftIcon: null, usernames: [] },
  ],
  [
    { kind: 'like', likeThreshold: ' 25 ' },
    { kind: 'like', likeMode: 'burst', likeThreshold: 25, usernames: [] },
  ],
])('the trigger %j is stored as %j', (trigger, stored) => {
  expect(save(rule({ trigger }))[0]?.trigger).toEqual(stored)
})

const trigger = (fields: object) => rule({ trigger: fields })

// Three rows tell apart what can be wrong with a likes amount: a blank is missing, `true` is of
// the wrong type, and 2.5 is a number but not a whole one, which gives the message with the range.
test.each([
  ['Sound alert 1 must be an object.', 'broken'],
  ['Sound alert 1 needs a valid id.', rule({ id: 'a b' })],
  ['Alert trigger must be an object.', rule({ trigger: null })],
  ['Alert trigger is not supported.', trigger({ kind: 'Follow' })],
  ['Alert trigger is not supported.', trigger({ kind: 'constructor' })],
  ['A specific gift alert needs a gift.', trigger({ kind: 'gift', giftName: ' ' })],
  ['A likes alert needs an amount.', trigger({ kind: 'like', likeThreshold: ' ' })],
  ['Likes amount must be a whole number.', trigger({ kind: 'like', likeThreshold: true })],
  ['Likes amount must be a whole number from 1 to 1000000.', trigger({ kind: 'like', likeThreshold: 2.5 })],
  [
    'Gift coins minimum must be a whole number from 0 to 9007199254740991.',
    trigger({ kind: 'any_gift', coinsMin: -1 }),
  ],
  [
    'Gift coins maximum must be at least the minimum.',
    trigger({ kind: 'any_gift', coinsMin: 500, coinsMax: 100 }),
  ],
  ['Sticker kind is not supported.', trigger({ kind: 'emote', emoteKind: 'ALL' })],
  ['Usernames must be a list.', trigger({ kind: 'follow', usernames: 5 })],
  ['Usernames must be text.', trigger({ kind: 'follow', usernames: [5] })],
  ['"@a-b" is not a valid TikTok username.', trigger({ kind: 'follow', usernames: ['@a-b'] })],
  [
    'An alert can name at most 20 viewers.',
    trigger({ kind: 'follow', usernames: Array.from({ length: 21 }, (_, index) => `v${index}`) }),
  ],
  ['Everyone cooldown must be a whole number from 0 to 3600.', rule({ limits: { globalCooldownSec: 3601 } })],
  ['Combo mode is not supported.', rule({ trigger: { kind: 'any_gift' }, limits: { comboMode: 'all' } })],
])('a save is refused with "%s"', (message, broken) => {
  expect(() => save(broken)).toThrow(message)
})

test('a section that cannot be a list of alerts is refused', () => {
  expect(() => normalizeSoundAlerts([])).toThrow('soundAlerts must be an object.')
  expect(() => normalizeSoundAlerts({ rules: {} })).toThrow('soundAlerts.rules must be an array.')
  // The entries are null and would be refused one by one too, so the count has to be checked
  // first.
  expect(() => save(...Array(201).fill(null))).toThrow('Sound Alerts can hold at most 200 alerts.')
  expect(() => save(rule({}), rule({}))).toThrow('Sound alert 2 repeats an id.')
})

test('combo limits of an event without combos are ignored', () => {
  // The trigger is `follow`, so the unknown combo mode is not refused; with `any_gift` in the
  // table above, one is.
  const [stored] = save(rule({ limits: { comboMode: 'nonsense', maxPlaysPerCombo: 3 } }))
  expect(stored?.limits).toMatchObject({ comboMode: 'end', maxPlaysPerCombo: 0 })
})

test('a stored alert that does not fit is dropped and one without its sound switched off', () => {
  // 204 entries: four special ones and 200 fillers. The second repeats id `a`, and `deleted` is
  // missing from `soundIds` below.
  const stored = [
    rule({ sound: { soundId: 'deleted' } }),
    rule({ id: 'a', enabled: false }),
    rule({ id: 'b', trigger: { kind: 'unknown' } }),
    rule({ id: 'c', origin: { legacyKey: 'likes' } }),
    ...Array.from({ length: 200 }, (_, index) => rule({ id: `more-${index}` })),
  ]
  const dropped: string[] = []
  const { rules } = normalizeSoundAlerts(
    { rules: stored },
    { soundIds: new Set(['horn']), onDropped: error => dropped.push(error.message) },
  )
  // In the order found: the count comes before the single alerts. The missing sound is not
  // reported, since that alert stays.
  expect(dropped).toEqual([
    'Sound Alerts can hold at most 200 alerts.',
    'Sound alert 2 repeats an id.',
    'Alert trigger is not supported.',
  ])
  // The first 200 are read, 196 of them fillers; less the repeated id and the unknown kind, that
  // leaves 198.
  expect(rules).toHaveLength(198)
  // Switched off although stored as enabled, its sound set to null; the volume, absent in the
  // stored alert, becomes 100.
  expect(rules[0]).toMatchObject({ id: 'a', enabled: false, sound: { soundId: null, volume: 100 } })
  expect(rules[1]).toMatchObject({ id: 'c', enabled: true, origin: { legacyKey: 'likes' } })
})
