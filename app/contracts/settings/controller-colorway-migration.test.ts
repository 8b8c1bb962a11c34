import { expect, test } from 'vitest'
import type { JsonRecord } from '../readers.ts'
import { migrateControllerColorwaySchema } from './controller-colorway-migration.ts'

const greyShell = { hue: 220, saturation: 10, lightness: 95, intensity: 100, mode: 'solid' }
const greyTriggers = { hue: 220, saturation: 6, lightness: 90, intensity: 80 }
const white = { hue: 0, saturation: 0, lightness: 100, intensity: 100 }

const migrate = (controllerOverlay: JsonRecord) =>
  migrateControllerColorwaySchema({ port: 3000, controllerOverlay })

test('the old white becomes true white, in the colours shown and in the saved ones', () => {
  const old = { shell: greyShell, bumpersTriggers: greyTriggers, buttons: greyShell }
  const settings = {
    themeGroups: old,
    colorwayPresets: { ps4: { white: old, red: old }, other: { white: old } },
  }
  const migrated = migrate(settings)
  const whitened = { shell: { ...white, mode: 'solid' }, bumpersTriggers: white, buttons: greyShell }
  expect(migrated).toEqual({
    port: 3000,
    controllerOverlay: {
      colorwaySchemaVersion: 2,
      themeGroups: whitened,
      colorwayPresets: { ps4: { white: whitened, red: old }, other: { white: old } },
    },
  })
  expect(settings.themeGroups.shell).toBe(greyShell)
  expect(migrateControllerColorwaySchema(migrated)).toBe(migrated)
})

test.each([
  ['another colourway is shown', { activeColorway: 'red', themeGroups: { shell: greyShell } }],
  ['no colourway was chosen on purpose', { activeColorway: null, themeGroups: { shell: greyShell } }],
  ['the colour was changed', { themeGroups: { shell: { ...greyShell, intensity: 99 } } }],
  ['the shell has a gradient', { themeGroups: { shell: { ...greyShell, mode: 'gradient' } } }],
])('colours stay when %s', (_, section) => {
  expect(migrate(section).controllerOverlay).toEqual({ ...section, colorwaySchemaVersion: 2 })
})

test('nothing happens a second time, nor without the section', () => {
  for (const settings of [
    { controllerOverlay: { colorwaySchemaVersion: '2', themeGroups: { shell: greyShell } } },
    { controllerOverlay: null },
    {},
  ]) {
    expect(migrateControllerColorwaySchema(settings)).toBe(settings)
  }
})
