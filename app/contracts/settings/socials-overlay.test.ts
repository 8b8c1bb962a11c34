/*
 * Checks the two ways in which unfit socials settings are handled. The first table holds values
 * that pass without a handler, so none of them may count as refused: they are rounded, clamped,
 * cleaned or left at the default. The second runs each value twice, once with `onDropped`, where
 * the rest is kept, and once without, where the same message is thrown. Both tables list only what
 * differs from `socialsOverlayDefaults`.
 */
import { expect, test, vi } from 'vitest'
import { normalizeSocialsOverlay, socialsOverlayDefaults } from './socials-overlay.ts'

const { presence } = socialsOverlayDefaults
const tiktok = { platform: 'tiktok', handle: 'streamer', label: '', enabled: true }
/**
 * One more than the limit of 24, with a platform each so that no repeat is refused as well.
 */
const many = Array.from({ length: 25 }, (_, index) => ({ ...tiktok, platform: `site${index}` }))

test.each([
  [undefined, {}],
  [{ enabled: 0, unknown: 1 }, {}],
  [
    { scale: 500, margin: 'wide', fontSize: 20.5 },
    { scale: 200, fontSize: 21 },
  ],
  [
    { presence: { mode: 'pulse', waitMinutes: 0, holdSeconds: 1, startDelaySeconds: 301 } },
    { presence: { mode: 'pulse', waitMinutes: 1, holdSeconds: 2, startDelaySeconds: 300 } },
  ],
  [{ presence: null, layout: null, accounts: null }, {}],
  [{ textColor: '#EC4899', barColor: null }, { textColor: '#ec4899' }],
  [{ font: '  ' }, {}],
  [
    { accounts: [{ platform: ' futuresite ', handle: '<b>\u200bme \u00a0 too', label: 'x'.repeat(30) }] },
    { accounts: [{ platform: 'futuresite', handle: 'bme too', label: 'x'.repeat(24), enabled: true }] },
  ],
  [{ accounts: [{ ...tiktok, handle: ' ' }, tiktok] }, { accounts: [tiktok] }],
])('%j is taken and changes the defaults by %j', (value, changes) => {
  // The spread is shallow, so a row that changes `presence` has to spell out all four of its
  // fields.
  expect(normalizeSocialsOverlay(value)).toEqual({ ...socialsOverlayDefaults, ...changes })
})

test.each([
  [null, {}, 'socialsOverlay must be an object.'],
  [{ presence: 5, layout: 'x' }, {}, 'socialsOverlay.presence must be an object.'],
  [{ layout: 'Pill', textColor: 'red' }, {}, 'socialsOverlay.layout is not supported.'],
  [
    { presence: { mode: 'never', holdSeconds: 5 } },
    { presence: { ...presence, holdSeconds: 5 } },
    'socialsOverlay.mode is not supported.',
  ],
  [{ barColor: 'red' }, {}, 'socialsOverlay.barColor must be a #RRGGBB color.'],
  [{ accounts: 'tiktok' }, {}, 'socialsOverlay.accounts must be an array.'],
  [{ accounts: many }, { accounts: many.slice(0, 24) }, 'Socials can hold at most 24 accounts.'],
  [{ accounts: [tiktok, 'x'] }, { accounts: [tiktok] }, 'Socials account 2 needs a platform.'],
  [{ accounts: [{ ...tiktok, platform: 'TikTok' }] }, {}, 'Socials account 1 needs a platform.'],
  [
    { accounts: [tiktok, { ...tiktok, handle: 'other' }] },
    { accounts: [tiktok] },
    'Socials account 2 repeats a platform.',
  ],
  [
    { accounts: [{ ...tiktok, handle: '😀'.repeat(41) }] },
    { accounts: [{ ...tiktok, handle: '😀'.repeat(40) }] },
    'Socials account 1 has a handle longer than 40 characters.',
  ],
])('%j changes the defaults by %j in the file, but a patch is refused: %s', (value, changes, message) => {
  const onDropped = vi.fn()
  expect(normalizeSocialsOverlay(value, { onDropped })).toEqual({ ...socialsOverlayDefaults, ...changes })
  // Only the first refusal is compared: with `{ presence: 5, layout: 'x' }` the presence is read
  // before the layout, so its message comes first.
  expect(onDropped.mock.calls[0]?.[0].message).toBe(message)
  expect(() => normalizeSocialsOverlay(value)).toThrow(message)
})
