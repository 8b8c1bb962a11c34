/*
 * Turns stored overlay settings into a complete set of theme group colours, and writes those
 * colours back into the older zone fields. Stored groups come first, then the old zone's hue and
 * intensity, then the defaults. The sync step builds on the resolved groups, so both forms
 * describe the same hues and intensities.
 */
import { recordOf } from '../readers.ts'
import type { HslColor, ThemeGroupColor, ThemeGroupId, ThemeGroups } from '../settings/controller-overlay.ts'
import { readDegrees, readHsl, readPercent } from './color-values.ts'
import { type ControllerOverlayConfig, type LegacyZone, normalizeConfig } from './config.ts'
import { getThemeGroups } from './customization.ts'

/** `zone` is where a group takes its colour from in settings that were written before there were groups. */
type Fallback = HslColor & { intensity: number; zone: LegacyZone }

const BASE: Fallback = { hue: 359, saturation: 100, lightness: 41, intensity: 0, zone: 'base' }

const DEFAULT_THEME_GROUPS: Record<ThemeGroupId, Fallback> = {
  undercarriage: BASE,
  shell: BASE,
  buttons: { ...BASE, lightness: 39, zone: 'faceRight' },
  joysticks: BASE,
  bumpersTriggers: BASE,
  light: { hue: 235, saturation: 100, lightness: 42, intensity: 100, zone: 'light' },
}

/** A gradient that was never set runs downwards, into a darker shade of the group's colour. */
function normalizeThemeGroupEntry(value: unknown, fallback: Fallback): ThemeGroupColor {
  const entry = recordOf(value)
  const own = readHsl(entry, fallback)
  const { colorB, angle } = recordOf(entry.gradient)
  // A gradient is filled in even for solid mode. With the base lightness of 41 the second colour
  // gets 19; below 22 it stops at 0.
  return {
    ...own,
    intensity: readPercent(entry.intensity, fallback.intensity),
    mode: entry.mode === 'gradient' ? 'gradient' : 'solid',
    gradient: {
      colorB: readHsl(colorB, { ...own, lightness: Math.max(0, own.lightness - 22) }),
      angle: readDegrees(angle, 180),
    },
  }
}

/** The six colours that a section shows on its pad. */
export function resolveThemeGroups(section: unknown): ThemeGroups {
  const config = normalizeConfig(section)
  const stored = recordOf(config.themeGroups)
  // Unsupported groups are kept on purpose: without the PS4 light group, the sync below would fail
  // when it reads `light`.
  const groups = getThemeGroups(config.controllerType).map(({ id, supportsGradient }) => {
    const fallback = DEFAULT_THEME_GROUPS[id]
    const fromZone = { hue: config.colors[fallback.zone], intensity: config.intensity[fallback.zone] }
    // The test is for the key, not the value, so a stored null doesn't bring back the zone colour.
    const color = normalizeThemeGroupEntry(id in stored ? stored[id] : fromZone, fallback)
    // Only the mode is forced to solid; the gradient's own values stay in the result.
    return [id, supportsGradient ? color : { ...color, mode: 'solid' }]
  })
  return Object.fromEntries(groups)
}

export function syncLegacyColorConfigFromThemeGroups(
  section: unknown,
): ControllerOverlayConfig & { themeGroups: ThemeGroups } {
  const config = normalizeConfig(section)
  const themeGroups = resolveThemeGroups(config)
  const { shell, buttons, light } = themeGroups
  const zones = (field: 'hue' | 'intensity') => ({
    base: shell[field],
    dpad: buttons[field],
    faceRight: buttons[field],
    light: light[field],
  })
  // The spread comes first so that the derived zones replace the old ones. Saturation, lightness
  // and gradients have no place in the zones and live in `themeGroups` alone.
  return { ...config, themeGroups, colors: zones('hue'), intensity: zones('intensity') }
}
