/*
 * Builds the pieces from which the pad profiles are assembled: shapes, art entries, elements,
 * button mappings and lookup tables. The pieces are joined by id strings of the form pad type,
 * dash, short name, which the compiler doesn't check. An element and its art must therefore be
 * named to match, or the lookups built here miss them.
 */
import type { ControllerType } from '../../settings/controller-overlay.ts'
import {
  type CircleShape,
  type ElementGroup,
  type LayoutElement,
  normalizeLayoutPrecision,
  type PadAction,
  type PadMapping,
  type RectShape,
  type Side,
  type StockAsset,
  type VisualMap,
} from '../pad-profile.ts'

export type Place = readonly [x: number, y: number, width: number, height: number]

export const rect = ([x, y, w, h]: Place, rx = 0): RectShape => ({ type: 'rect', x, y, w, h, rx })
export const circle = (cx: number, cy: number, r: number): CircleShape => ({ type: 'circle', cx, cy, r })

export function controllerStockAsset(
  type: ControllerType,
  file: string,
  [x, y, width, height]: Place,
  options: Partial<StockAsset>,
): StockAsset {
  const plain = { zone: null, pressable: false, calibrationGroup: null, tintOpacity: null }
  const href = `/images/controllers/${type}/stock/${file}.svg`
  // The options come last so that they replace the plain defaults, such as a null zone. Only the
  // place is rounded, to one decimal; a number in the options stays as given.
  return { href, ...normalizeLayoutPrecision({ x, y, width, height }), ...plain, ...options }
}

export function control(
  id: string,
  action: PadAction,
  shape: LayoutElement['shape'],
  calibrationGroup?: ElementGroup,
): LayoutElement {
  // The kind follows from the action's prefix: `trigger_left` gives a trigger, `bumper_left` a
  // button.
  return { id, kind: action.startsWith('trigger') ? 'trigger' : 'button', action, shape, calibrationGroup }
}

export function stick(
  id: string,
  side: Side,
  shape: CircleShape,
  motion: { maxOffset: number; dotR?: number; assetId?: string },
): LayoutElement {
  return {
    id,
    kind: 'stick',
    action: `stick_${side}`,
    pressAction: `stick_${side}_press`,
    shape,
    motion: { dotId: `${id}-dot`, ...motion },
  }
}

/** The W3C standard layout; `buttons` are those that the pad calls by names of its own. */
export function standardMapping(buttons: PadMapping['buttons']): PadMapping {
  // The given names are spread last, so they would win over a default at the same index. Indices 6
  // and 7 are kept out of `buttons` because they are read as triggers.
  return {
    buttons: { 10: 'ls', 11: 'rs', 12: 'dup', 13: 'ddown', 14: 'dleft', 15: 'dright', ...buttons },
    triggers: { leftButtonIndex: 6, rightButtonIndex: 7 },
    axes: { left: { x: 0, y: 1 }, right: { x: 2, y: 3 } },
  }
}

/** The elements that every pad names alike. */
export function commonButtons(type: ControllerType): VisualMap['buttons'] {
  // These ids must equal the element ids in the profile, so a pad that uses this has to call its
  // d-pad up element `xbox-dup` or the like.
  return {
    dpadUp: `${type}-dup`,
    dpadDown: `${type}-ddown`,
    dpadLeft: `${type}-dleft`,
    dpadRight: `${type}-dright`,
    leftStickPress: `${type}-ls`,
    rightStickPress: `${type}-rs`,
  }
}

export const PLAYSTATION_BUTTON_NAMES = {
  0: 'cross',
  1: 'circle',
  2: 'square',
  3: 'triangle',
  4: 'l1',
  5: 'r1',
  16: 'ps',
  17: 'touchpad',
}

export function playStationButtons(type: ControllerType): VisualMap['buttons'] {
  // Share, home and mute are left to the profile, since the PlayStation pads differ there.
  return {
    ...commonButtons(type),
    faceSouth: `${type}-cross`,
    faceEast: `${type}-circle`,
    faceWest: `${type}-square`,
    faceNorth: `${type}-triangle`,
    l1: `${type}-l1`,
    r1: `${type}-r1`,
    options: `${type}-options`,
    touchpad: `${type}-touchpad`,
  }
}

/** Pairs each element with the pressable art that has its name. */
export function namesakes(
  elements: LayoutElement[],
  assets: Record<string, StockAsset>,
): Record<string, string> {
  // The optional chaining lets elements without art drop out: `ps5-l1` finds `ps5-l1-stock`, while
  // `ps5-touchpad` finds nothing. Art that exists but isn't pressable, like `ps4-ps-stock`, is
  // left out too.
  const lit = elements.filter(({ id }) => assets[`${id}-stock`]?.pressable)
  return Object.fromEntries(lit.map(({ id }) => [id, `${id}-stock`]))
}
