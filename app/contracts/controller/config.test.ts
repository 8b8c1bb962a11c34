import { describe, expect, it, vi } from 'vitest'
import { controllerOverlayDefaults } from '../settings/controller-overlay.ts'
import { applyColorway, ensureColorwayState, saveColorway } from './colorways.ts'
import { normalizeConfig } from './config.ts'
import { resolveThemeGroups, syncLegacyColorConfigFromThemeGroups } from './theme-groups.ts'

describe('a configuration', () => {
  it.each([
    [
      { colors: { base: 370, dpad: -10, other: 1 } },
      { colors: { base: 10, dpad: 350, faceRight: 359, light: 235 } },
    ],
    [{ finish: { id: 'gloss', intensity: 1.5 } }, { finish: { id: 'none', intensity: 1 } }],
    [
      { pressFeedback: { hue: -60, strength: '250' } },
      { pressFeedback: { hue: 300, saturation: 0, lightness: 100, strength: 100 } },
    ],
    [
      { showLabel: 'no', later: [1] },
      { showLabel: true, later: [1] },
    ],
  ])('reads %j', (given, read) => expect(normalizeConfig(given)).toMatchObject(read))

  it.each([
    [{ idleFade: 10 }, { idleFade: 'off' }, 'INVALID_CONFIG_VALUE'],
    [{ controllerType: 'wheel' }, { controllerType: 'ps5' }, 'INVALID_CONFIG_VALUE'],
    [{ skin: 'outline' }, { skin: 'stock' }, 'OUTLINE_MODE_RETIRED'],
  ])('warns once of %j', (given, read, code) => {
    const warned = vi.spyOn(console, 'warn').mockImplementation(() => {})
    expect(normalizeConfig(given)).toMatchObject(read)
    expect(warned.mock.calls.map(([line]) => line)).toEqual([
      expect.stringContaining(`[CONTROLLER_ENGINE:${code}] `),
    ])
    warned.mockRestore()
  })
})

describe('theme groups', () => {
  it('come from the old zones only where none is stored, and are mirrored into them', () => {
    const config = syncLegacyColorConfigFromThemeGroups({
      colors: { base: 120, dpad: 10, faceRight: 250 },
      intensity: { base: 60 },
      themeGroups: { shell: { hue: 200, lightness: 10, gradient: { angle: -90 } } },
    })
    expect(config.themeGroups).toMatchObject({
      joysticks: { hue: 120, intensity: 60, gradient: { colorB: { hue: 120, lightness: 19 }, angle: 180 } },
      shell: { hue: 200, intensity: 0, gradient: { colorB: { lightness: 0 }, angle: 270 } },
    })
    expect(config.colors).toEqual({ base: 200, dpad: 250, faceRight: 250, light: 235 })
  })

  it.each([
    ['ps5', 'gradient'],
    ['ps4', 'solid'],
    ['xbox', 'solid'],
  ])('show a gradient light on %s as %s', (controllerType, mode) => {
    const themeGroups = { light: { mode: 'gradient', gradient: { angle: 45 } } }
    expect(resolveThemeGroups({ controllerType, themeGroups }).light).toMatchObject({
      mode,
      gradient: { angle: 45 },
    })
  })
})

describe('colourways', () => {
  it('change in one slot only, and never in what was handed in', () => {
    const before = ensureColorwayState(controllerOverlayDefaults)
    const expected = structuredClone(before.colorwayPresets)
    const saved = saveColorway(before, 'xbox', 'teal', {
      shell: { hue: 370, saturation: 150, intensity: 'x' },
    })
    expect(before.colorwayPresets).toEqual(expected)
    expected.xbox.teal.shell = { hue: 10, saturation: 100, lightness: 42, intensity: 90 }
    expect(saved.colorwayPresets).toEqual(expected)
    expect(saved).toMatchObject({
      controllerType: 'xbox',
      activeColorway: 'teal',
      themeGroups: expected.xbox.teal,
    })
  })

  it('adopt the colours of settings from before them, but drop edits of a stored slot', () => {
    const old = { themeGroups: { shell: { hue: 77 } } }
    const thereAndBack = (config: object) =>
      applyColorway(applyColorway(config, 'ps5', 'red'), 'ps5', 'zintra').themeGroups.shell.hue
    expect(thereAndBack(old)).toBe(77)
    expect(thereAndBack({ ...controllerOverlayDefaults, ...old })).toBe(312)
  })
})
