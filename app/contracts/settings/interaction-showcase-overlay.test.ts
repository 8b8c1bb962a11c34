import { expect, test } from 'vitest'
import {
  interactionShowcaseOverlayDefaults,
  normalizeInteractionShowcaseOverlay,
} from './interaction-showcase-overlay.ts'

test('a bad field takes its default or the nearest value that works', () => {
  const given = {
    theme: 'gold',
    position: 'middle',
    font: ' ',
    maxItems: 0,
    fontSize: 100,
    enabled: false,
    other: 1,
  }
  expect(normalizeInteractionShowcaseOverlay(given)).toEqual({
    ...interactionShowcaseOverlayDefaults,
    enabled: false,
    maxItems: 1,
    fontSize: 42,
  })
  expect(normalizeInteractionShowcaseOverlay('broken')).toEqual(interactionShowcaseOverlayDefaults)
})
