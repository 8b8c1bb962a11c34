import { expect, test } from 'vitest'
import { battleOverlayDefaults, normalizeBattleOverlayConfig } from './battle-overlay.ts'

const untouched = { ...battleOverlayDefaults, font: 'fredoka' }

test.each([
  [undefined, {}],
  [
    { overlayHeight: '700', feedRows: 12 },
    { overlayHeight: 700, feedRows: 10 },
  ],
  [{ overlayHeight: null }, { overlayHeight: 420 }],
  [{ overlayHeight: 'abc', motion: 'slow', position: 'top' }, {}],
  [{ enabled: 'false', showHeader: false }, { showHeader: false }],
  [{ font: 'x'.repeat(81) }, { font: 'x'.repeat(80) }],
  [{ glassMode: 'off' }, { glassMode: 'off' }],
])('%j changes the fallbacks by %j', (value, changes) => {
  expect(normalizeBattleOverlayConfig(value)).toEqual({ ...untouched, ...changes })
})

test('switching the overlay off keeps the stored look', () => {
  const stored = normalizeBattleOverlayConfig({ font: 'bungee', overlayHeight: 800, glassMode: 'glass' })
  expect(normalizeBattleOverlayConfig({ ...stored, enabled: false })).toEqual({ ...stored, enabled: false })
})
