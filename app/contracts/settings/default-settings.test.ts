import { expect, it } from 'vitest'
import { defaultSettings } from './default-settings.ts'
import { normalizeSettings } from './normalize.ts'

it('ships defaults that every check lets pass', () => {
  expect(() => normalizeSettings({ ...defaultSettings })).not.toThrow()
})
