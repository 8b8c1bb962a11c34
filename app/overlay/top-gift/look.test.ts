import { expect, test } from 'vitest'
import { topGiftOverlayDefaults } from '#contracts/settings/top-gift-overlay.ts'
import { readLook } from './look.ts'

test.each<[object, object]>([
  [
    { preset: 'classic', topTextSize: 0 },
    { preset: 'a', topSize: 26 },
  ],
  [{ preset: 'Halo' }, { preset: 'c', hasHalo: true }],
  [{ preset: 'x' }, { preset: 'b', hasHalo: false }],
  [
    { sparkleCount: 0, speed: 0 },
    { sparkleCount: 0, speed: 1 },
  ],
  [
    { sparkleCount: 41, speed: 5 },
    { sparkleCount: 40, speed: 2.5 },
  ],
  [
    { sparkleCount: 2.6, topTextSize: 10 },
    { sparkleCount: 3, topSize: 14 },
  ],
  [
    { topTextMode: 'Gold', palette: 'constructor' },
    { topMode: 'gold', palette: { glow1: '#ff6fa8' } },
  ],
  [
    { topTextMode: '', topTextColor: 'red' },
    { topMode: 'none', textColor: '#ffffff' },
  ],
  [
    { coinAmountOffsetY: 120, topTextOffsetY: 'up' },
    { valueOffset: 80, topOffset: -80 },
  ],
])('%j is drawn as %j', (stored, look) => {
  expect(readLook({ ...topGiftOverlayDefaults, ...stored })).toMatchObject(look)
})
