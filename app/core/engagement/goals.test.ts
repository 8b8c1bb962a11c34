import { expect, test } from 'vitest'
import type { FollowsBaseline } from '#contracts/engagement.ts'
import { DEFAULT_GOALS } from '#contracts/settings/goals-overlay.ts'
import { computeGoals, normalizeGoals } from './goals.ts'
import { createSession } from './session.ts'

const follows: FollowsBaseline = {
  value: 1000,
  source: 'statsV2.followerCount',
  updatedAt: 'then',
  status: 'ok',
}

function viewsOf(rows: unknown, progress = 0, style?: object) {
  const { counters } = createSession()
  Object.assign(counters, { likes: progress, follows: progress, subscribers: progress })
  return computeGoals(normalizeGoals(rows, style), counters, follows)
}

function viewOf(type: string, ...args: Parameters<typeof viewsOf>) {
  return viewsOf(...args).find(goal => goal.type === type)
}

test.each([
  // rule, base target, progress → target, percent, level, hidden
  ['increase', 5000, 4999, 5000, 99, 0, false],
  ['increase', 5000, 5000, 10_000, 50, 1, false],
  ['Increase Goal ', 5000, 12_000, 15_000, 80, 2, false],
  ['double', 10, 9, 10, 90, 0, false],
  ['double', 10, 25, 40, 62, 2, false],
  ['double', 10, 80, 160, 50, 4, false],
  ['stop', 10, 15, 10, 100, 1, false],
  ['hide', 50, 49, 50, 98, 0, false],
  ['hide', 50, 50, 50, 100, 1, true],
  ['nonsense', 0, 5000, 10_000, 50, 1, false],
  ['keep', -3, 0, 1, 0, 0, false],
  ['keep', 12.5, 5, 12.5, 40, 0, false],
])(
  '%s, %d: after %d the target is %d',
  (whenReached, base, progress, target, percent, reachedLevel, hidden) => {
    const view = viewOf('likes', [{ type: 'likes', target: base, whenReached }], progress)
    expect(view).toMatchObject({
      current: progress,
      target,
      percent,
      reachedLevel,
      hidden,
      reached: reachedLevel > 0,
    })
  },
)

test('rows of any shape give the six goals in their order', () => {
  const defaults = DEFAULT_GOALS.map(({ type, title, target }) => ({ type, title, target, enabled: true }))
  for (const rows of [undefined, 'none', [null, 3, { type: 'unknown' }, { id: '__proto__' }]]) {
    expect(viewsOf(rows)).toMatchObject(defaults)
  }
  const rows = [
    { type: 'subs', title: 'Old' },
    { id: 'subscribers', title: 'New', enabled: false, note: 'of a page' },
  ]
  expect(viewOf('subs', rows, 4, { preset: 'arc' })).toMatchObject({
    id: 'subs',
    title: 'New',
    enabled: false,
    note: 'of a page',
    current: 4,
    style: { preset: 'arc' },
  })
})

test('the follower goal can count from all followers, and stays as far away', () => {
  const row = { type: 'follows', target: 30, baselineFromFollowerTotal: { enabled: true } }
  expect(viewOf('follows', [row], 0)).toMatchObject({
    current: 1000,
    sessionCurrent: 0,
    target: 1030,
    percent: 97,
    reached: false,
    baselineSource: 'statsV2.followerCount',
    baselineStatus: 'ok',
  })
  expect(viewOf('follows', [row], 30)).toMatchObject({ current: 1030, target: 1060, reached: true })
  expect(viewOf('follows', [], 5)).toMatchObject({ current: 5, baseline: 0, baselineStatus: 'disabled' })
})
