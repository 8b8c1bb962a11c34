import { choice, isRecord, recordOf } from '../readers.ts'
import {
  COLORWAY_NAMES,
  CONTROLLER_TYPES,
  type ColorwayName,
  type ColorwaySlot,
  type ControllerType,
  THEME_GROUP_IDS,
} from '../settings/controller-overlay.ts'
import { readDegrees, readHsl, readPercent } from './color-values.ts'

/** Named sets of colours. Each pad keeps its own copy of every one, in a slot. */

type Cell = [hue: number, saturation: number, lightness: number, intensity: number]

/** In the order of `THEME_GROUP_IDS`. */
// biome-ignore format: a row a colourway
const DEFAULT_COLORWAY_THEME_GROUPS: Record<ColorwayName, Cell[]> = {
  zintra: [[312, 85, 70, 92], [312, 78, 74, 94], [172, 74, 56, 88], [312, 62, 60, 78], [196, 88, 60, 84], [75, 96, 62, 100]],
  white: [[220, 8, 92, 96], [0, 0, 100, 100], [220, 6, 88, 84], [220, 5, 82, 72], [0, 0, 100, 100], [210, 16, 88, 72]],
  red: [[2, 72, 44, 86], [2, 78, 48, 92], [6, 82, 52, 88], [0, 58, 38, 72], [4, 80, 46, 82], [12, 88, 58, 96]],
  green: [[132, 58, 34, 80], [134, 66, 40, 90], [136, 72, 46, 88], [128, 50, 32, 68], [140, 68, 38, 80], [148, 84, 54, 100]],
  purple: [[272, 62, 42, 82], [274, 72, 48, 90], [282, 84, 58, 90], [268, 56, 38, 70], [276, 72, 46, 82], [288, 92, 62, 98]],
  yellow: [[48, 76, 56, 78], [50, 86, 60, 88], [46, 94, 58, 92], [42, 60, 44, 64], [52, 84, 54, 80], [56, 98, 62, 100]],
  brown: [[24, 38, 28, 76], [26, 44, 34, 86], [22, 42, 30, 82], [24, 28, 22, 62], [28, 40, 28, 74], [34, 62, 48, 84]],
  black: [[220, 6, 18, 88], [220, 8, 16, 96], [220, 6, 26, 70], [220, 6, 22, 64], [220, 8, 20, 82], [210, 18, 58, 62]],
  blue: [[212, 64, 40, 82], [214, 74, 46, 92], [208, 86, 54, 90], [216, 58, 36, 68], [210, 74, 42, 84], [198, 96, 62, 100]],
  orange: [[24, 70, 42, 80], [26, 82, 50, 90], [22, 90, 56, 92], [26, 60, 38, 66], [20, 82, 46, 82], [28, 98, 60, 100]],
  pink: [[332, 72, 54, 82], [334, 80, 62, 92], [326, 88, 64, 90], [330, 62, 48, 68], [338, 74, 58, 84], [318, 98, 68, 100]],
  teal: [[178, 52, 36, 80], [180, 66, 42, 90], [174, 78, 46, 88], [182, 46, 34, 66], [176, 68, 40, 82], [186, 92, 56, 100]],
  saffron: [[34, 64, 46, 78], [38, 82, 54, 88], [42, 90, 56, 90], [30, 52, 38, 64], [36, 76, 48, 82], [48, 98, 62, 100]],
}

interface ColorwayState {
  controllerType: ControllerType
  activeColorway: ColorwayName
  themeGroups: ColorwaySlot
  colorwayPresets: Record<ControllerType, Record<ColorwayName, ColorwaySlot>>
}

type Completed<Config> = Omit<Config, keyof ColorwayState> & ColorwayState

function tableOf<Key extends string, Value>(keys: readonly Key[], make: (key: Key, index: number) => Value) {
  return Object.fromEntries(keys.map((key, index) => [key, make(key, index)])) as Record<Key, Value>
}

export function factorySlot(name: ColorwayName): ColorwaySlot {
  return tableOf(THEME_GROUP_IDS, (_id, index) => {
    const [hue, saturation, lightness, intensity] = DEFAULT_COLORWAY_THEME_GROUPS[name][index]!
    return { hue, saturation, lightness, intensity }
  })
}

function normalizeSlot(slot: unknown, fallbacks: ColorwaySlot): ColorwaySlot {
  return tableOf(THEME_GROUP_IDS, id => {
    const source = recordOf(recordOf(slot)[id])
    const fallback = fallbacks[id]
    const own = readHsl(source, fallback)
    const entry: ColorwaySlot[typeof id] = {
      ...own,
      intensity: readPercent(source.intensity, fallback.intensity),
    }
    const mode = source.mode ?? fallback.mode
    if (mode !== undefined) entry.mode = mode === 'gradient' ? 'gradient' : 'solid'
    const gradient = source.gradient ?? fallback.gradient
    if (isRecord(gradient)) {
      entry.gradient = { colorB: readHsl(gradient.colorB, own), angle: readDegrees(gradient.angle, 180) }
    }
    return entry
  })
}

/** Completes all slots, and the current colours from the active one. */
export function ensureColorwayState<Config extends object>(config: Config): Completed<Config> {
  const given = recordOf(config)
  const controllerType = choice(given.controllerType, CONTROLLER_TYPES, 'ps5')
  const activeColorway = choice(given.activeColorway, COLORWAY_NAMES, 'zintra')
  const stored = (type: ControllerType, name: ColorwayName) =>
    recordOf(recordOf(given.colorwayPresets)[type])[name]
  const colorwayPresets = tableOf(CONTROLLER_TYPES, type =>
    tableOf(COLORWAY_NAMES, name => normalizeSlot(stored(type, name), factorySlot(name))),
  )
  const slots = colorwayPresets[controllerType]
  const themeGroups = normalizeSlot(given.themeGroups, slots[activeColorway])
  // Settings from before colourways keep the colours that they showed.
  if (!stored(controllerType, activeColorway)) slots[activeColorway] = structuredClone(themeGroups)
  return { ...config, controllerType, activeColorway, themeGroups, colorwayPresets }
}

/** Shows a slot's colours. Edits that were not saved are dropped. */
export function applyColorway<Config extends object>(
  config: Config,
  type: ControllerType,
  name: ColorwayName,
): Completed<Config> {
  const completed = ensureColorwayState(config)
  const themeGroups = structuredClone(completed.colorwayPresets[type][name])
  return { ...completed, controllerType: type, activeColorway: name, themeGroups }
}

/** Stores colours in one slot, and shows them. */
export function saveColorway<Config extends object>(
  config: Config,
  type: ControllerType,
  name: ColorwayName,
  colors: unknown,
): Completed<Config> {
  const completed = ensureColorwayState(config)
  const slots = completed.colorwayPresets[type]
  const themeGroups = normalizeSlot(colors, slots[name])
  slots[name] = structuredClone(themeGroups)
  return { ...completed, controllerType: type, activeColorway: name, themeGroups }
}
