import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createTestEngagement } from '../../../test/engagement.ts'
import type { EngagementEvent } from '../../contracts/engagement.ts'
import { createSimulator } from './simulated-event.ts'

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

test.each([
  ['follow', 'follow'],
  ['likes', 'like'],
  ['share', 'share'],
  ['subscribe', 'subscribe'],
  ['join', 'join'],
  ['gift', 'gift'],
  ['chat', 'chat'],
])(
  '"%s" reaches the pages as a marked event, has no further effects, and leaves nothing behind',
  (type, sent) => {
    const events: EngagementEvent[] = []
    const runChatEffects = vi.fn()
    const { engagement, catalog } = createTestEngagement({
      runChatEffects,
      afterPages: event => events.push(event),
    })
    const before = JSON.stringify([engagement.getState(), catalog.catalogMeta()])
    const { simId, retractMs } = createSimulator(engagement)(type)
    expect(events).toMatchObject([{ type: sent, payload: { isTest: true, simId } }])
    expect(runChatEffects).not.toHaveBeenCalled()

    vi.advanceTimersByTime(retractMs)
    expect(JSON.stringify([engagement.getState(), catalog.catalogMeta()])).toBe(before)
  },
)

test('an event that fails is taken back at once', () => {
  let isBroken = true
  const { engagement } = createTestEngagement({
    broadcast() {
      if (isBroken) throw new Error('no page can be reached')
    },
  })
  expect(() => createSimulator(engagement)('follow')).toThrow('no page can be reached')
  isBroken = false
  expect(engagement.getState().counters.follows).toBe(0)
})
