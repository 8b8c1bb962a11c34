import { expect, it } from 'vitest'
import { defaultSettings } from './default-settings.ts'
import { normalizeSettings, readSections } from './normalize.ts'

it('ships defaults that every check lets pass, and that readers get as they are', () => {
  expect(() => normalizeSettings({ ...defaultSettings })).not.toThrow()
  expect({ ...defaultSettings, ...readSections({ ...defaultSettings }) }).toEqual(defaultSettings)
})
