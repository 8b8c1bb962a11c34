/*
 * Describes the PS5 pad as data, with art, control anchors and the tables that join them, all in
 * one frame. Button art gets its colour group through its `zone`, while the shoulders, sticks and
 * undercarriage are reached by asset id. Because the art of the pressable controls is named after
 * the elements, the pressed map is derived in full. Touchpad, home and mute are elements without
 * art of their own.
 */
import type { PadProfile, StockAsset } from '../pad-profile.ts'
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
  controllerStockAsset('ps5', file, place, options)

/**
 * Shoulders and triggers use negative y values and so begin above the scene's zero line: L2 runs
 * from -38.1 to 1.9. The face places serve the art alone; their anchors are circles with centres
 * written out below.
 */
const AT = {
  l2: [50, -38.1, 56, 40],
  r2: [294.8, -38.1, 56, 40],
  l1: [42, -11, 70, 32],
  r1: [288.8, -11, 70, 32],
  up: [63.5, 42.6, 25, 30.9],
  down: [63.5, 78.5, 25, 31.3],
  left: [43.2, 62.7, 30.2, 26.6],
  right: [78.6, 62.7, 30.2, 26.6],
  cross: [311.3, 90.5, 27, 27],
  circle: [339.3, 62.5, 27, 27],
  square: [283.3, 62.5, 27, 27],
  triangle: [311.3, 34.5, 27, 27],
  create: [99, 22, 14, 21],
  options: [287.8, 22, 14, 21],
} as const

const SHOULDER = { pressable: true, calibrationGroup: 'stock-shoulders', exactColor: true }
/**
 * `as const` keeps the zone a literal; widened to `string`, it would not fit `StockAsset`. The
 * zone is also what colours these keys, since the PS5 list of named button art is empty.
 */
const DPAD = { zone: 'dpad', pressable: true, calibrationGroup: 'stock-dpad', tintOpacity: 0.92 } as const
const STICK = { pressable: true, calibrationGroup: 'stock-sticks' }
const FACE = {
  zone: 'faceRight',
  pressable: true,
  calibrationGroup: 'stock-face',
  tintOpacity: 0.95,
} as const
/**
 * The zone is left out here because the two centre buttons differ in it: create takes `dpad` and
 * options takes `faceRight`. Both zones lead to the `buttons` group.
 */
const CENTER = { pressable: true, calibrationGroup: 'stock-center', tintOpacity: 0.82 }

/**
 * Entries are drawn in this order, so undercarriage, shell and light must stay ahead of the
 * controls that lie on them. The undercarriage has no zone and takes its group from its id.
 */
const stockAssets = {
  'ps5-stock-undercarriage': art('base-undercarriage', [29.5, 0, 341.5, 264], {
    calibrationGroup: 'stock-base',
  }),
  'ps5-stock-shell': art('base-shell', [-0.3, 1.7, 401.5, 264.3], {
    zone: 'base',
    calibrationGroup: 'stock-base',
    tintOpacity: 0.9,
  }),
  'ps5-stock-light': art('controller-light', [114, 8, 172.8, 88], {
    zone: 'light',
    calibrationGroup: 'stock-light',
    tintOpacity: 0.82,
  }),
  'ps5-l2-fill-stock': art('left-trigger', AT.l2, SHOULDER),
  'ps5-r2-fill-stock': art('right-trigger', AT.r2, SHOULDER),
  'ps5-l1-stock': art('l1', AT.l1, SHOULDER),
  'ps5-r1-stock': art('r1', AT.r1, SHOULDER),
  'ps5-dup-stock': art('dpad-up', AT.up, DPAD),
  'ps5-ddown-stock': art('dpad-down', AT.down, DPAD),
  'ps5-dleft-stock': art('dpad-left', AT.left, DPAD),
  'ps5-dright-stock': art('dpad-right', AT.right, DPAD),
  'ps5-ls-stock': art('left-stick', [104.7, 98.6, 63.7, 63.7], STICK),
  'ps5-rs-stock': art('right-stick', [232.4, 98.6, 63.7, 63.7], STICK),
  'ps5-cross-stock': art('face-right-cross', AT.cross, FACE),
  'ps5-circle-stock': art('face-right-circle', AT.circle, FACE),
  'ps5-square-stock': art('face-right-square', AT.square, FACE),
  'ps5-triangle-stock': art('face-right-triangle', AT.triangle, FACE),
  'ps5-create-stock': art('select-button', AT.create, { ...CENTER, zone: 'dpad' }),
  'ps5-options-stock': art('start-button', AT.options, { ...CENTER, zone: 'faceRight' }),
}

/**
 * A face circle sits at the middle of its art: cross starts at 311.3, 90.5 and is 27 wide, so its
 * centre is 324.8, 104 and its radius 13.5. A change to a face place in `AT` needs the same change
 * here. The stick anchors share their art's centre too, but their radius of 26 is smaller than
 * half the art's 63.7.
 */
const elements = [
  control('ps5-l2-fill', 'trigger_left', rect(AT.l2), 'shoulders'),
  control('ps5-r2-fill', 'trigger_right', rect(AT.r2), 'shoulders'),
  control('ps5-l1', 'bumper_left', rect(AT.l1), 'shoulders'),
  control('ps5-r1', 'bumper_right', rect(AT.r1), 'shoulders'),
  control('ps5-dup', 'dpad_up', rect(AT.up), 'dpad'),
  control('ps5-ddown', 'dpad_down', rect(AT.down), 'dpad'),
  control('ps5-dleft', 'dpad_left', rect(AT.left), 'dpad'),
  control('ps5-dright', 'dpad_right', rect(AT.right), 'dpad'),
  stick('ps5-ls', 'left', circle(136.6, 130.5, 26), { maxOffset: 12 }),
  stick('ps5-rs', 'right', circle(264.3, 130.5, 26), { maxOffset: 12 }),
  control('ps5-cross', 'confirm', circle(324.8, 104, 13.5)),
  control('ps5-circle', 'cancel', circle(352.8, 76, 13.5)),
  control('ps5-square', 'primary', circle(296.8, 76, 13.5)),
  control('ps5-triangle', 'secondary', circle(324.8, 48, 13.5)),
  control('ps5-touchpad', 'touchpad', rect([119, 1.7, 162.8, 88]), 'center'),
  control('ps5-create', 'share', rect(AT.create), 'center'),
  control('ps5-options', 'options', rect(AT.options), 'center'),
  control('ps5-ps', 'home', circle(200.4, 128, 10)),
  control('ps5-mute', 'mute', circle(200.4, 151, 5)),
]

/**
 * Stick art ends in `-stock` and is pressable, so `namesakes` pairs it as well, with nothing to
 * add by hand. The sticks are given as `stockId` and so move by a fixed travel, not by
 * `maxOffset`. `baseImage` repeats the place of the shell art and `controllerGlow` that of the
 * light art; the copies have to be changed together.
 */
export const ps5: PadProfile = {
  id: 'ps5',
  displayName: 'PS5 DualSense',
  detection: ['dualsense', 'ps5'],
  skins: { stock: { displayName: 'Stock' }, outline: { displayName: 'Outline' } },
  mapping: standardMapping({ ...PLAYSTATION_BUTTON_NAMES, 8: 'create', 9: 'options', 18: 'mute' }),
  layout: {
    viewBox: '0 0 400 322',
    elements,
    runtime: {
      stockAssets,
      stockPressedMap: namesakes(elements, stockAssets),
      visualMap: {
        buttons: { ...playStationButtons('ps5'), share: 'ps5-create', ps: 'ps5-ps', mute: 'ps5-mute' },
        triggers: { l2: 'ps5-l2-fill', r2: 'ps5-r2-fill' },
        sticks: {
          left: { elementId: 'ps5-ls', stockId: 'ps5-ls-stock' },
          right: { elementId: 'ps5-rs', stockId: 'ps5-rs-stock' },
        },
      },
      baseImage: { x: -0.3, y: 1.7, width: 401.5, height: 264.3 },
      controllerGlow: { x: 114, y: 8, width: 172.8, height: 88 },
      faceGlyphs: {
        'ps5-cross-glyph': { x: 332.1, y: 165.5, size: 34 },
        'ps5-circle-glyph': { x: 363.7, y: 134.9, size: 25 },
        'ps5-square-glyph': { x: 300.9, y: 134.6, size: 20.5 },
        'ps5-triangle-glyph': { x: 332.1, y: 101.2, size: 20.5 },
      },
    },
  },
}
