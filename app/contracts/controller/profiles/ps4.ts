/*
 * Describes the PS4 pad as data: its art, the elements that anchor its controls, and the tables
 * that link the two. Most places are written once and feed both the art and the element, which
 * keeps them aligned. Elements and art share one frame, so the layout sets no `frame`. The art has
 * no zones, so its colour groups come from the asset ids listed in `ASSET_TARGETS`.
 */
import type { LayoutElement, PadProfile, StockAsset } from '../pad-profile.ts'
import {
  circle,
  control,
  controllerStockAsset,
  namesakes,
  PLAYSTATION_BUTTON_NAMES,
  type Place,
  playStationButtons,
  rect,
  standardMapping,
  stick,
} from './builders.ts'

const art = (file: string, place: Place, options: Partial<StockAsset>) =>
  controllerStockAsset('ps4', file, place, options)

/**
 * Each place is x, y, width, height in the units of the viewBox. Moving a control here moves its
 * art and its anchor together. The sticks are missing because their anchors are circles, written
 * out separately below.
 */
const AT = {
  base: [102.9, -31.4, 958, 899],
  grips: [6.2, 581.7, 1153, 141],
  l2: [212, 40, 130, 76],
  r2: [822, 40, 130, 76],
  l1: [196, 106, 162, 54],
  r1: [806, 106, 162, 54],
  touchpad: [430, 140, 304, 180],
  share: [378, 172, 36, 60],
  options: [750, 172, 36, 60],
  home: [556.7, 412, 50.6, 50.6],
  up: [245, 213, 64, 80],
  down: [245, 303, 64, 80],
  left: [192, 266, 80, 64],
  right: [282, 266, 80, 64],
  cross: [852, 332, 70, 70],
  circle: [921, 263, 70, 70],
  square: [783, 263, 70, 70],
  triangle: [852, 194, 70, 70],
} as const

/**
 * No `zone` is set in these option sets, so renaming an asset without its entry in `ASSET_TARGETS`
 * would leave it with no theme group.
 */
const SHOULDER = { pressable: true, calibrationGroup: 'shoulders', exactColor: true }
const CENTER = { pressable: true, calibrationGroup: 'center' }
const DPAD = { pressable: true, calibrationGroup: 'dpad', tintInset: 1.1 }
/**
 * The group's name must keep ending in `sticks`, since that ending marks the art as moving with
 * input.
 */
const STICK = { pressable: true, calibrationGroup: 'sticks' }
const FACE = { pressable: true, calibrationGroup: 'face-buttons', tintInset: 0.6 }
const STICK_MOTION = { maxOffset: 26.5, dotR: 27.4 }

/**
 * Key order is drawing order, so the base comes first and the controls lie over it. The home
 * button is neither pressable nor listed in a theme group: it keeps its own colours and gets no
 * pressed art.
 */
const stockAssets = {
  'ps4-base-image': art('base', AT.base, { calibrationGroup: 'base' }),
  'ps4-bottom-grips': art('bottom-grips', AT.grips, { calibrationGroup: 'base' }),
  'ps4-l2-fill-stock': art('left-trigger', AT.l2, SHOULDER),
  'ps4-r2-fill-stock': art('right-trigger', AT.r2, SHOULDER),
  'ps4-l1-stock': art('l1', AT.l1, SHOULDER),
  'ps4-r1-stock': art('r1', AT.r1, SHOULDER),
  'ps4-touchpad-stock': art('touch-pad', AT.touchpad, CENTER),
  'ps4-share-stock': art('select', AT.share, CENTER),
  'ps4-options-stock': art('start', AT.options, CENTER),
  'ps4-ps-stock': art('ps-button', AT.home, { calibrationGroup: 'center' }),
  'ps4-dup-stock': art('dpad-up', AT.up, DPAD),
  'ps4-ddown-stock': art('dpad-down', AT.down, DPAD),
  'ps4-dleft-stock': art('dpad-left', AT.left, DPAD),
  'ps4-dright-stock': art('dpad-right', AT.right, DPAD),
  'ps4-ls-image': art('left-stick', [360.2, 362.1, 143, 143], STICK),
  'ps4-rs-image': art('right-stick', [661.2, 362.8, 143, 143], STICK),
  'ps4-cross-stock': art('face-right-cross', AT.cross, FACE),
  'ps4-circle-stock': art('face-right-circle', AT.circle, FACE),
  'ps4-square-stock': art('face-right-square', AT.square, FACE),
  'ps4-triangle-stock': art('face-right-triangle', AT.triangle, FACE),
}

/**
 * The type is spelled out because the home button is a plain literal, whose `kind` would otherwise
 * widen to `string`. Its corner radius of 25.3 is half of 50.6, which makes the square a circle.
 * The stick circles must be kept centred on their art by hand: 360.2 + 143 / 2 = 431.7 for the
 * left one.
 */
const elements: LayoutElement[] = [
  control('ps4-l2-fill', 'trigger_left', rect(AT.l2), 'shoulders'),
  control('ps4-r2-fill', 'trigger_right', rect(AT.r2), 'shoulders'),
  control('ps4-l1', 'bumper_left', rect(AT.l1), 'shoulders'),
  control('ps4-r1', 'bumper_right', rect(AT.r1), 'shoulders'),
  control('ps4-touchpad', 'touchpad', rect(AT.touchpad), 'center'),
  control('ps4-share', 'share', rect(AT.share), 'center'),
  control('ps4-options', 'options', rect(AT.options), 'center'),
  { id: 'ps4-ps', kind: 'static', shape: rect(AT.home, 25.3), calibrationGroup: 'center' },
  control('ps4-dup', 'dpad_up', rect(AT.up), 'dpad'),
  control('ps4-ddown', 'dpad_down', rect(AT.down), 'dpad'),
  control('ps4-dleft', 'dpad_left', rect(AT.left), 'dpad'),
  control('ps4-dright', 'dpad_right', rect(AT.right), 'dpad'),
  stick('ps4-ls', 'left', circle(431.7, 433.6, 71.5), { ...STICK_MOTION, assetId: 'ps4-ls-image' }),
  stick('ps4-rs', 'right', circle(732.7, 434.3, 71.5), { ...STICK_MOTION, assetId: 'ps4-rs-image' }),
  control('ps4-cross', 'confirm', rect(AT.cross), 'face-buttons'),
  control('ps4-circle', 'cancel', rect(AT.circle), 'face-buttons'),
  control('ps4-square', 'primary', rect(AT.square), 'face-buttons'),
  control('ps4-triangle', 'secondary', rect(AT.triangle), 'face-buttons'),
]

const box = ([x, y, width, height]: Place) => ({ x, y, width, height })

/**
 * The stick art ends in `-image`, not `-stock`, so `namesakes` can't find it and both pairs are
 * added by hand. The sticks are given as `assetId`, which makes them travel by the `maxOffset` of
 * 26.5. The home button has no entry in the visual map, in line with its static element.
 */
export const ps4: PadProfile = {
  id: 'ps4',
  displayName: 'PS4 DualShock 4',
  detection: ['dualshock', 'playstation', 'sony'],
  skins: { stock: { displayName: 'Stock' }, outline: { displayName: 'Outline' } },
  mapping: standardMapping({ ...PLAYSTATION_BUTTON_NAMES, 8: 'share', 9: 'start' }),
  layout: {
    viewBox: '0 0 1186 755',
    elements,
    runtime: {
      stockAssets,
      stockPressedMap: {
        ...namesakes(elements, stockAssets),
        'ps4-ls': 'ps4-ls-image',
        'ps4-rs': 'ps4-rs-image',
      },
      visualMap: {
        buttons: { ...playStationButtons('ps4'), share: 'ps4-share' },
        triggers: { l2: 'ps4-l2-fill', r2: 'ps4-r2-fill' },
        sticks: {
          left: { elementId: 'ps4-ls', assetId: 'ps4-ls-image' },
          right: { elementId: 'ps4-rs', assetId: 'ps4-rs-image' },
        },
      },
      baseImage: box([0, 0, 1186, 755]),
      baseParts: { 'ps4-base-image': box(AT.base), 'ps4-bottom-grips': box(AT.grips) },
    },
  },
}
