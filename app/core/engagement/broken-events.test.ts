import { expect, test } from 'vitest'
import type { EngagementType } from '#contracts/engagement.ts'
import { createTestEngagement, viewer } from '#test/features/engagement.ts'
import { EVENT_HANDLERS } from './live-events.ts'

/** A platform, or somebody in between, may send anything. None of it may stop the show or falsify its numbers. */

const TYPES = Object.keys(EVENT_HANDLERS) as EngagementType[]
const huge = 'x'.repeat(10_000_000)

const nobody: Array<[what: string, raw: object]> = [
  ['an empty record', {}],
  ['a user that is a text', { user: 'anna', level: 3 }],
  ['names of wrong types', { userId: {}, uniqueId: ['anna'], comment: 'hi' }],
  ['a name of a wrong type beside an id', { ...viewer, uniqueId: { toString: 1 } }],
  ['a name of 10 MB', { ...viewer, nickname: huge, comment: 'hi' }],
  [
    'a viewer in the prototype',
    JSON.parse('{"__proto__": {"userId": "1", "comment": "hi", "viewerCount": 5}}'),
  ],
]

test.each(nobody)('%s is no event', (_, raw) => {
  const { engagement, sent } = createTestEngagement()
  const before = engagement.getState()
  for (const type of TYPES) expect(engagement.handle(type, raw), type).toBeNull()
  expect(engagement.getState()).toEqual(before)
  expect(sent).toEqual([])
})

test('an event with a senseless number or gift does not count', () => {
  const { engagement, sent } = createTestEngagement()
  const before = engagement.getState()
  const senseless = [1e300, -1e9, Number.NaN, Number.POSITIVE_INFINITY, '1e300', 'many', {}, [5]]
  const numbers = [
    ['like', ['likeCount', 'totalLikeCount']],
    ['share', ['shareCount']],
    ['gift', ['repeatCount', 'diamondCount']],
  ] as const
  for (const [type, fields] of numbers) {
    for (const field of fields) {
      for (const value of senseless) {
        const raw = { ...viewer, giftId: '5655', [field]: value }
        expect(engagement.handle(type, raw), `${field} ${value}`).toBeNull()
      }
    }
  }
  for (const viewerCount of [1e300, Number.NaN, 'many', {}])
    engagement.handle('roomUser', { viewerCount } as object)
  for (const giftName of [huge, {}, ['Rose']]) engagement.handle('gift', { ...viewer, giftName } as object)
  expect(engagement.getState()).toEqual(before)
  expect(sent).toEqual([])
})

test('names that mean something to JavaScript are names like any other', () => {
  const { engagement } = createTestEngagement()
  for (const name of ['__proto__', 'constructor', 'toString']) {
    engagement.handle('gift', { userId: name, giftName: name, diamondCount: 2 })
    engagement.handle('like', { userId: name })
  }
  const { counters, giftCounts, leaderboards } = JSON.parse(JSON.stringify(engagement.getState()))
  expect(counters).toMatchObject({ gifts: 3, coins: 6, likes: 3 })
  expect(Object.entries(giftCounts)).toEqual([
    ['__proto__', 1],
    ['constructor', 1],
    ['toString', 1],
  ])
  expect(leaderboards.gifters).toHaveLength(3)
})

test('a message is cut where no platform would let it grow', () => {
  const { engagement } = createTestEngagement()
  expect(engagement.handle('chat', { ...viewer, comment: huge })?.message).toHaveLength(1000)
})
