import { expect, test } from 'vitest'
import type { Clock } from '#core/clock.ts'
import { createManualClock } from '#test/manual-clock.ts'
import { confirmedPress, type PressRule, reactivePress, togglePress } from './press-rules.ts'

type Note = (sign: string) => () => void
const RULES: Record<string, (note: Note, clock: Clock) => PressRule> = {
  reactive: (note, clock) => reactivePress(note('+'), note('-'), clock),
  confirmed: (note, clock) => confirmedPress(note('+'), clock),
  toggle: (note, clock) => togglePress(note('+'), clock),
}

const held = (delay: number) => [0, delay, ...Array(60).fill(33)]

test.each([
  ['reactive', 'five taps', [0, 150, 150, 80, 150], '+0 +150 +300 +380 +530'],
  ['reactive', 'a held key', held(500), '+0 +500 -533'],
  ['reactive', 'the shortest delay', held(200), '+0 +200 -233'],
  ['reactive', 'the longest delay', held(1100), '+0 +1100 -1133'],
  ['reactive', 'a bounce', [0, 20], '+0'],
  ['reactive', 'a bounce long after a tap', [0, 1101, 20], '+0 +1101'],
  ['confirmed', 'a key that repeats early', held(250), '+0'],
  ['confirmed', 'a key that repeats late', held(1000), '+0'],
  ['confirmed', 'a hasty second press', [0, 300], '+0'],
  ['confirmed', 'a second press', [0, 700], '+0 +1150'],
  ['confirmed', 'a late second press', [0, 1100], '+0 +1100'],
  ['toggle', 'presses counted from the last that acted', [0, 300, 150], '+0 +450'],
  ['toggle', 'a held key, which does it twice more at most', held(500), '+0 +500 +533'],
  ['toggle', 'a key that repeats early', held(250), '+0'],
  ['toggle', 'a bounce of a press that came too soon', [0, 600, 300, 20], '+0 +600'],
])('%s: %s', (name, _case, gaps, expected) => {
  const { clock, advance } = createManualClock()
  const start = clock.monotonicNow()
  const actions: string[] = []
  const rule = RULES[name]!(sign => () => actions.push(sign + (clock.monotonicNow() - start)), clock)
  for (const gap of gaps) {
    advance(gap)
    rule.trigger()
  }
  advance(5000)
  expect(actions.join(' ')).toBe(expected)
})

test.each([
  ['reactive', 'five taps', [0, 150, 150, 150, 150], '+++++'],
  ['reactive', 'a held key', held(500), '++-'],
  ['confirmed', 'a held key', held(500), '+'],
  ['toggle', 'a hasty and a slow press', [0, 300, 600], '++'],
])('%s: %s, heard in bursts by a busy event loop', (name, _case, gaps, expected) => {
  const { clock, advance } = createManualClock()
  const actions: string[] = []
  const rule = RULES[name]!(sign => () => actions.push(sign), clock)
  let time = 0
  for (const [index, gap] of gaps.entries()) {
    if (index % 10 === 1) advance(1200)
    time += gap
    rule.trigger({ time })
  }
  advance(5000)
  expect(actions.join('')).toBe(expected)
})

test.each(Object.keys(RULES))('%s: a held key acts once where the system marks its repeats', name => {
  const { clock, advance } = createManualClock()
  const actions: string[] = []
  const rule = RULES[name]!(sign => () => actions.push(sign), clock)
  let time = 0
  for (const [index, gap] of held(500).entries()) {
    time += gap
    rule.trigger({ time, isRepeat: index > 0 })
  }
  advance(5000)
  expect(actions).toEqual(['+'])
})
