import { expect, test } from 'vitest'
import { goalOverlayDefaults, normalizeGoalOverlayConfig } from './goal-overlay.ts'

const untouched = { ...goalOverlayDefaults, font: 'plus-jakarta-sans' }

test.each([
  [{ preset: 'arc' }, { preset: 'arc' }],
  [{ preset: 'Arc' }, {}],
  [
    { goal: 0, current: -3 },
    { goal: 1, current: 0 },
  ],
  [{ goal: 'abc', current: '12' }, { current: 12 }],
  [{ goal: 2e9 }, { goal: 999999999 }],
  [{ bgOpacity: 1.5, fontSize: 'big' }, { bgOpacity: 1 }],
  [{ textColor: ' #EC4899 ', bgColor: '#fff', barColor: 'red' }, { textColor: '#ec4899' }],
  [{ whenReached: 'stop' }, {}],
  [{ title: 'x'.repeat(100) }, { title: 'x'.repeat(80) }],
  [{ title: '', showTitle: 'no', pulseOnTick: false }, { pulseOnTick: false }],
  [{ font: 'Luckiest Guy' }, { font: 'luckiest-guy' }],
  [{ font: 'Arial', unknown: 1 }, {}],
  ['abc', {}],
  [[1], {}],
])('%j changes the defaults by %j', (value, changes) => {
  expect(normalizeGoalOverlayConfig(value)).toEqual({ ...untouched, ...changes })
})
