import { choice, clamp, recordOf } from '../readers.ts'
import {
  CONTROLLER_TYPES,
  type ControllerOverlaySettings,
  type HslColor,
  type LegacyColorZones,
} from '../settings/controller-overlay.ts'
import { readDegrees, readHsl, readPercent } from './color-values.ts'
import { warn } from './warn.ts'

type Unchecked =
  'themeGroups' | 'activeColorway' | 'colorwayPresets' | 'colorwaySchemaVersion' | 'calibration'

/** The section, fit to draw from. Colours by group, colourways and calibration have readers of their own. */
export type ControllerOverlayConfig = Omit<ControllerOverlaySettings, Unchecked> &
  Partial<Record<Unchecked, unknown>>

export type LegacyZone = keyof LegacyColorZones
export type PressFeedback = HslColor & { strength: number }

const SETTINGS_SCHEMA = {
  controllerType: CONTROLLER_TYPES,
  skin: ['stock', 'outline'],
  styleMode: ['solid', 'outline'],
  theme: ['dark', 'crystal', 'frost', 'rose', 'neon', 'esports'],
  position: ['bottomRight', 'bottomLeft', 'topRight', 'topLeft', 'center'],
  size: ['small'],
  idleFade: ['off', '5', '10', '30'],
} as const
type SchemaField = keyof typeof SETTINGS_SCHEMA

const FALLBACKS: Pick<ControllerOverlayConfig, SchemaField> = {
  controllerType: 'ps5',
  skin: 'stock',
  styleMode: 'outline',
  theme: 'crystal',
  position: 'center',
  size: 'small',
  idleFade: 'off',
}

const FINISH_IDS = ['none', 'fade', 'dusk', 'sheen'] as const
const DEFAULT_COLORS: LegacyColorZones = { base: 359, dpad: 359, faceRight: 359, light: 235 }
const DEFAULT_INTENSITY: LegacyColorZones = { base: 0, dpad: 0, faceRight: 0, light: 100 }
const DEFAULT_PRESS_FEEDBACK: PressFeedback = { hue: 0, saturation: 0, lightness: 100, strength: 30 }

function readZones(value: unknown, fallback: LegacyColorZones, read: typeof readPercent): LegacyColorZones {
  const zone = (name: LegacyZone) => read(recordOf(value)[name], fallback[name])
  return { base: zone('base'), dpad: zone('dpad'), faceRight: zone('faceRight'), light: zone('light') }
}

function normalizePressFeedback(value: unknown): PressFeedback {
  const strength = readPercent(recordOf(value).strength, DEFAULT_PRESS_FEEDBACK.strength)
  return { ...readHsl(value, DEFAULT_PRESS_FEEDBACK), strength }
}

/** Never fails, and keeps the fields that it doesn't know. */
export function normalizeConfig(value?: unknown): ControllerOverlayConfig {
  const given = recordOf(value)
  const config = { ...FALLBACKS, ...given }
  for (const key of Object.keys(SETTINGS_SCHEMA) as SchemaField[]) {
    const allowed: readonly unknown[] = SETTINGS_SCHEMA[key]
    if (allowed.includes(config[key])) continue
    const value = config[key]
    const shown = typeof value === 'object' ? JSON.stringify(value) : value
    warn('INVALID_CONFIG_VALUE', `Invalid ${key} "${shown}", using default.`, { key, value })
    Object.assign(config, { [key]: FALLBACKS[key] })
  }
  if (config.skin !== 'stock') {
    warn('OUTLINE_MODE_RETIRED', 'Outline mode is retired and now resolves to stock.', {
      requestedSkin: config.skin,
    })
  }
  const finish = recordOf(given.finish)
  return {
    ...config,
    skin: 'stock',
    showLabel: Boolean(given.showLabel),
    colors: readZones(given.colors, DEFAULT_COLORS, readDegrees),
    intensity: readZones(given.intensity, DEFAULT_INTENSITY, readPercent),
    finish: { id: choice(finish.id, FINISH_IDS, 'none'), intensity: clamp(finish.intensity, 0, 1, 0.8) },
    pressFeedback: normalizePressFeedback(given.pressFeedback),
  }
}
