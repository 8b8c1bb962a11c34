import { expect, test } from 'vitest'
import { normalizeInteractionKey } from './interaction-keys.ts'
import { normalizeStreamInteractions } from './stream-interactions.ts'

const follow = { event: 'follows' }
const read = (...interactions: unknown[]) => normalizeStreamInteractions({ interactions }).interactions

test.each([
  [undefined, 'space'],
  ['Space Bar', 'space'],
  ['{SPACE}', 'space'],
  ['Return', 'enter'],
  ['DEL', 'delete'],
  ['arrow_left', 'arrowleft'],
  ['Arrow-Up', 'arrowup'],
  ['F12', 'f12'],
  ['Q', 'q'],
  [0, '0'],
])('the key %s is %s', (typed, key) => {
  expect(normalizeInteractionKey(typed)).toBe(key)
})

test.each(['f13', 'tab', 'page up', 'constructor'])('the key %s is refused', typed => {
  expect(() => normalizeInteractionKey(typed)).toThrow(`Unsupported simulated keystroke key: ${typed}`)
})

test('an interaction is completed, and any gift waits for the end of its streak', () => {
  const [first, second, third] = read(
    { trigger: { event: 'gift', cooldownSeconds: 30 } },
    {
      id: 'a b!',
      name: ' Big   jump ',
      trigger: { event: 'gift_min', coinThreshold: 100 },
      cooldownSeconds: 99999,
      action: { key: '', keyId: 'f5', mode: 'HOLD', holdMs: 5000 },
    },
    { trigger: follow, cooldownSeconds: 0 },
  )
  expect(first).toMatchObject({
    id: 'interaction-1',
    name: 'Interaction 1',
    enabled: true,
    showInShowcase: true,
    cooldownSeconds: 30,
    trigger: { event: 'gift_min', coinThreshold: 1 },
    action: { type: 'simulated_keystroke', key: 'space', mode: 'tap', holdMs: 100 },
  })
  expect(second).toMatchObject({
    id: 'a-b',
    name: 'Big jump',
    cooldownSeconds: 3600,
    trigger: { event: 'gift_min', coinThreshold: 100 },
    action: { key: 'f5', mode: 'tap', holdMs: 1000 },
  })
  expect(third?.cooldownSeconds).toBe(1)
  expect(read(first, second, third)).toEqual([first, second, third])
})

test.each([
  ['Stream interaction 2 must be an object.', 'broken'],
  ['Stream interaction "Jump" has an invalid trigger.', { name: 'Jump' }],
  ['Stream interaction action must be an object.', { trigger: follow, action: [] }],
  ['Unsupported stream interaction action: run', { trigger: follow, action: { type: 'run' } }],
  ['Unsupported stream interaction action: (blank)', { trigger: follow, action: { type: ' ' } }],
  ['Unsupported simulated keystroke key: tab', { trigger: follow, action: { key: 'tab' } }],
  ['Duplicate stream interaction id: my-jump', { id: 'my jump', trigger: follow }],
])('refused with "%s", or read without it when the caller can do without', (message, broken) => {
  const kept = { id: 'my-jump', trigger: follow }
  expect(() => read(kept, broken)).toThrow(message)
  const dropped: string[] = []
  const { interactions } = normalizeStreamInteractions(
    { interactions: [kept, broken, { id: 'last', trigger: follow }] },
    { onDropped: error => dropped.push(error.message) },
  )
  expect(interactions.map(({ id }) => id)).toEqual(['my-jump', 'last'])
  expect(dropped).toEqual([message])
})

test('only a list of up to 25 interactions is taken, and keys are pressed only after a clear yes', () => {
  expect(() => normalizeStreamInteractions(null)).toThrow('streamInteractions must be an object.')
  expect(() => read(...Array(26).fill(null))).toThrow('Stream interactions are limited to 25.')
  expect(normalizeStreamInteractions({ enabled: 0, armed: 'true', interactions: {} })).toEqual({
    enabled: true,
    armed: false,
    gameCompatibilityMode: false,
    interactions: [],
  })
})
