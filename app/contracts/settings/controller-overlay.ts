import { isRecord, type JsonRecord } from '../readers.ts'

export const CONTROLLER_TYPES = ['ps5', 'ps4', 'xbox'] as const
export type ControllerType = (typeof CONTROLLER_TYPES)[number]

/** The parts of a pad that have a colour of their own. */
export const THEME_GROUP_IDS = [
  'undercarriage',
  'shell',
  'buttons',
  'joysticks',
  'bumpersTriggers',
  'light',
] as const
export type ThemeGroupId = (typeof THEME_GROUP_IDS)[number]

/** In the order in which the streamer sees them. */
export const COLORWAY_NAMES = [
  'zintra',
  'white',
  'red',
  'green',
  'purple',
  'yellow',
  'brown',
  'black',
  'blue',
  'orange',
  'pink',
  'teal',
  'saffron',
] as const
export type ColorwayName = (typeof COLORWAY_NAMES)[number]

export interface HslColor {
  hue: number
  saturation: number
  lightness: number
}

export interface ThemeGroupColor extends HslColor {
  /** How strongly the colour is laid over the art's own. */
  intensity: number
  mode: 'solid' | 'gradient'
  /** Kept in solid mode too, so that the second colour survives a switch there and back. */
  gradient: { colorB: HslColor; angle: number }
}

export type ThemeGroups = Record<ThemeGroupId, ThemeGroupColor>

/** Colours that were never saved for a pad have no gradient yet. */
export type ColorwaySlot = Record<
  ThemeGroupId,
  Omit<ThemeGroupColor, 'mode' | 'gradient'> & Partial<ThemeGroupColor>
>

export type ColorwayPresets = Partial<Record<ControllerType, Partial<Record<ColorwayName, ColorwaySlot>>>>

/** The four colour zones from before theme groups, kept in step for settings that still know only them. */
export interface LegacyColorZones {
  base: number
  dpad: number
  faceRight: number
  light: number
}

export interface ControllerOverlaySettings {
  controllerType: ControllerType
  skin: 'stock' | 'outline'
  styleMode: 'solid' | 'outline'
  theme: 'dark' | 'crystal' | 'frost' | 'rose' | 'neon' | 'esports'
  position: 'bottomRight' | 'bottomLeft' | 'topRight' | 'topLeft' | 'center'
  size: 'small'
  showLabel: boolean
  /** Seconds without input until the pad dims. */
  idleFade: 'off' | '5' | '10' | '30'
  colors: LegacyColorZones
  intensity: LegacyColorZones
  finish: { id: 'none' | 'fade' | 'dusk' | 'sheen'; intensity: number }
  pressFeedback: HslColor & { strength: number }
  themeGroups: ThemeGroups
  activeColorway: ColorwayName
  colorwayPresets: ColorwayPresets
  colorwaySchemaVersion: number
  /** Art positions that the calibration tool saved; each pad keeps boxes by the name of the art. */
  calibration?: JsonRecord
}

export const CONTROLLER_COLORWAY_SCHEMA_VERSION = 2

type Triple = [hue: number, saturation: number, lightness: number]

function color(
  [hue, saturation, lightness]: Triple,
  intensity: number,
  mode: 'solid' | 'gradient',
  colorB: Triple,
  angle = 180,
): ThemeGroupColor {
  const second = { hue: colorB[0], saturation: colorB[1], lightness: colorB[2] }
  return { hue, saturation, lightness, intensity, mode, gradient: { colorB: second, angle } }
}

const ps5Colors: ThemeGroups = {
  undercarriage: color([359, 100, 100], 100, 'solid', [312, 85, 48]),
  shell: color([312, 79, 74], 100, 'gradient', [184, 54, 52]),
  buttons: color([190, 75, 56], 88, 'gradient', [319, 58, 50], 90),
  joysticks: color([186, 100, 70], 78, 'gradient', [315, 77, 65], 270),
  bumpersTriggers: color([195, 100, 69], 84, 'gradient', [315, 88, 76], 0),
  light: color([181, 100, 72], 100, 'solid', [75, 96, 40]),
}

const ps4Colors: ThemeGroups = {
  undercarriage: color([220, 100, 50], 0, 'solid', [220, 8, 70]),
  shell: color([0, 100, 50], 0, 'solid', [0, 0, 78]),
  buttons: color([220, 0, 100], 0, 'solid', [220, 6, 66]),
  joysticks: color([220, 5, 82], 0, 'solid', [220, 5, 60]),
  bumpersTriggers: color([0, 0, 100], 0, 'solid', [0, 0, 78]),
  light: color([210, 16, 88], 72, 'solid', [210, 16, 66]),
}

const xboxColors: ThemeGroups = {
  undercarriage: color([0, 0, 29], 100, 'solid', [220, 8, 70]),
  shell: color([0, 0, 100], 100, 'solid', [0, 0, 78]),
  buttons: color([220, 6, 88], 0, 'solid', [220, 6, 66]),
  joysticks: color([220, 5, 82], 0, 'solid', [220, 5, 60]),
  bumpersTriggers: color([0, 0, 100], 0, 'solid', [0, 0, 78]),
  light: color([186, 100, 100], 100, 'solid', [210, 16, 66]),
}

export const controllerOverlayDefaults: ControllerOverlaySettings = {
  controllerType: 'ps5',
  skin: 'stock',
  styleMode: 'outline',
  theme: 'crystal',
  position: 'center',
  size: 'small',
  showLabel: false,
  idleFade: 'off',
  colors: { base: 312, dpad: 190, faceRight: 190, light: 181 },
  intensity: { base: 100, dpad: 88, faceRight: 88, light: 100 },
  finish: { id: 'sheen', intensity: 0.8 },
  pressFeedback: { hue: 183, saturation: 100, lightness: 100, strength: 72 },
  themeGroups: ps5Colors,
  activeColorway: 'zintra',
  colorwayPresets: { ps5: { zintra: ps5Colors }, ps4: { zintra: ps4Colors }, xbox: { zintra: xboxColors } },
  colorwaySchemaVersion: CONTROLLER_COLORWAY_SCHEMA_VERSION,
}

/** The larger sizes did not fit the browser source; files that name one still read. */
export function normalizeControllerOverlay(value: unknown): JsonRecord {
  return { ...(isRecord(value) ? value : {}), size: 'small' }
}
