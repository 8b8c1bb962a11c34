import { expect, it } from 'vitest'
import bundled from '../../config/default-settings.json' with { type: 'json' }
import { defaultSettings } from './default-settings.ts'
import { normalizeSettings } from './normalize.ts'

it('ships the defaults of the section modules; otherwise run `npm run defaults`', () => {
  expect(JSON.stringify(bundled)).toBe(JSON.stringify(defaultSettings))
})

it('ships defaults that every check lets pass', () => {
  expect(() => normalizeSettings({ ...defaultSettings })).not.toThrow()
})
