import { expect, test } from 'vitest'
import { normalizeSoundEvents, soundEventsDefaults } from './sound-events.ts'

test.each([
  ['soundEvents must be an object.', []],
  ['soundEvents.events.likes must be an object.', { events: { likes: 5 } }],
  [
    'Maximum gift coins must be a positive whole number or left empty.',
    { events: { anyGift: { threshold: 1, maxThreshold: 0 } } },
  ],
  [
    'Minimum gift coins must be a positive whole number.',
    { events: { anyGift: { threshold: '', maxThreshold: 50 } } },
  ],
  [
    'Maximum gift coins must be at least the minimum gift coins.',
    { events: { anyGift: { threshold: 100, maxThreshold: 50 } } },
  ],
])('refused with "%s", or read without it when the caller can do without', (message, section) => {
  expect(() => normalizeSoundEvents(section)).toThrow(message)
  const dropped: string[] = []
  expect(normalizeSoundEvents(section, { onDropped: error => dropped.push(error.message) })).toEqual(
    soundEventsDefaults,
  )
  expect(dropped).toEqual([message])
})

test('each event keeps the fields it has and nothing else', () => {
  const event = { enabled: true, soundId: ' horn ', threshold: '2.7', giftId: 5655 }
  const { events } = normalizeSoundEvents({
    events: { follow: event, likes: event, galaxy: event, other: event },
  })
  const common = { enabled: true, soundId: 'horn', volume: 100 }
  expect(events).toEqual({
    ...soundEventsDefaults.events,
    follow: common,
    likes: { ...common, threshold: 2 },
    galaxy: { ...common, giftId: '5655' },
  })
})
