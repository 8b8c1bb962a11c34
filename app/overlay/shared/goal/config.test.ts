import { expect, test } from 'vitest'
import { DEFAULT_CONFIG, normalizeConfig, resolveRuntimeConfig } from './config.ts'

test.each([
  ['Stop', 500, 500],
  ['Increase Goal', 700, 1000],
  ['Reset', 200, 500],
] as const)('without a state, "%s" makes 700 of 500 read %i / %i', (whenReached, current, goal) => {
  const base = { ...DEFAULT_CONFIG, whenReached, current: 700 }
  expect(resolveRuntimeConfig(base, undefined, 'likes')).toMatchObject({ current, goal })
})

test('a style that a text editor has left can still be drawn', () => {
  expect(normalizeConfig({ preset: 'cube', fontSize: 'big', font: 'Papyrus', bgColor: 'url(x)' })).toEqual({
    ...DEFAULT_CONFIG,
    fontSize: 18,
    font: 'nunito',
  })
})
