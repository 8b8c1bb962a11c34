import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createTestRouting } from '#test/features/routing.ts'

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
    const runChatEffects = vi.fn()
    const { routing, connect, engagement, catalog, events, passedOn, typed } = createTestRouting(
      {},
      { runChatEffects },
    )
    connect()
    const before = JSON.stringify([engagement.getState(), catalog.catalogMeta()])
    const { simId, retractMs } = routing.simulateEvent(type)
    expect(events).toMatchObject([{ type: sent, payload: { isTest: true, simId } }])
    expect(runChatEffects).not.toHaveBeenCalled()

    vi.advanceTimersByTime(retractMs)
    expect([...passedOn, ...typed]).toEqual([])
    expect(JSON.stringify([engagement.getState(), catalog.catalogMeta()])).toBe(before)
  },
)

test('an event that fails is taken back at once', () => {
  let isBroken = true
  const { routing, engagement } = createTestRouting(
    {},
    {
      broadcast() {
        if (isBroken) throw new Error('no page can be reached')
      },
    },
  )
  expect(() => routing.simulateEvent('follow')).toThrow('no page can be reached')
  isBroken = false
  expect(engagement.getState().counters.follows).toBe(0)
})
