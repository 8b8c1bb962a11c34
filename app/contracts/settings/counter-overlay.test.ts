import { expect, test } from 'vitest'
import { normalizeCounterLook } from './counter-overlay.ts'

test('a counter look that pages can draw', () => {
  const look = { title: '', preset: 'Halo', fontFamily: '', titleSize: null, numberSize: 999, goal: 7.9 }
  expect(normalizeCounterLook(look)).toEqual({
    enabled: true,
    title: '',
    preset: 'halo',
    fontFamily: 'Nunito',
    titleSize: 10,
    numberSize: 260,
    titleColor: '#ffffff',
    numberColor: '#ffffff',
    accentColor: '#ff6fa8',
    showTitle: true,
    goal: 7,
  })
  expect(normalizeCounterLook(null).title).toBe('Counter')
})
