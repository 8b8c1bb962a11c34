import { beforeEach, expect, test, vi } from 'vitest'
import type { EngagementEvent } from '#contracts/engagement.ts'
import { defaultSettings } from '#contracts/settings/default-settings.ts'
import { normalizeStreamInteraction } from '#contracts/settings/stream-interactions.ts'
import { createBattle } from './battle/battle.ts'
import { createInteractions } from './interactions/interactions.ts'
import { createFollowReveal } from './ranks/follow-reveal.ts'
import { createMatcher } from './rules/matcher.ts'

beforeEach(() => void vi.useFakeTimers())

const HOUR_MS = 3_600_000

/** Each answers how often something has happened that must rest in between. */
const ENGINES = {
  'a key press'() {
    const interaction = normalizeStreamInteraction({ trigger: { event: 'follows' }, cooldownSeconds: 60 }, 0)
    const streamInteractions = { ...defaultSettings.streamInteractions, interactions: [interaction] }
    const interactions = createInteractions({
      settings: { getSettings: () => ({ ...defaultSettings, streamInteractions }) } as never,
      broadcast() {},
      matcher: createMatcher(),
      executor: {} as never,
    })
    const follow = { type: 'follow', payload: { id: '1', timestamp: 1, user: {}, total: 1 } }
    return () => interactions.handleEngagementEvent(follow as EngagementEvent).length
  },
  'a rank for a follower'() {
    let reveals = 0
    const settings = { followReveal: { enabled: true, rankGame: 'dbd', cooldownMinutes: 1 } }
    const engine = createFollowReveal({ readSettings: () => settings as never, broadcast: () => ++reveals })
    return () => {
      reveals = 0
      engine.triggerFollowReveal('7', 'anna')
      return reveals
    }
  },
  'a chat battle'() {
    const battle = createBattle({ readSettings: () => defaultSettings, broadcast() {} })
    return () => {
      if (!battle.canStartBattle().can) return 0
      battle.runTestBattle([])
      vi.runAllTimers()
      return 1
    }
  },
}

test.each(Object.entries(ENGINES))('%s rests no longer when the clock is set back', (_name, create) => {
  const attempt = create()
  expect([attempt(), attempt()]).toEqual([1, 0])
  vi.setSystemTime(Date.now() - HOUR_MS)
  vi.advanceTimersByTime(HOUR_MS / 2)
  expect(attempt()).toBe(1)
})
