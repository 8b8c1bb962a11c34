/*
 * Describes the Xbox pad as data, but in two frames: the art is placed in the scene, while the
 * elements and the base part use the shell's larger frame. The layout's `frame` leads from the
 * second into the first. The d-pad and the face buttons are each one drawing with hidden
 * single-key drawings on top, so their pressed art is paired by hand. The other pairs, apart from
 * the logo, follow from the names.
 */
import type { PadProfile, StockAsset } from '../pad-profile.ts'
import {
  circle,
  commonButtons,
  control,
  controllerStockAsset,
  namesakes,
  type Place,
  rect,
  standardMapping,
  stick,
} from './builders.ts'

const art = (file: string, place: Place, options: Partial<StockAsset>) =>
  controllerStockAsset('xbox', file, place, options)

/**
 * Shared by the whole d-pad and its four pressed drawings, so that a lit key falls exactly on the
 * same key below. `FACE_BOX` does the same for the face buttons.
 */
const DPAD_BOX = [126.1, 132.6, 53, 53] as const
const FACE_BOX = [258.3, 62.1, 85, 84] as const

const SHOULDER = { pressable: true, calibrationGroup: 'stock-shoulders', exactColor: true }
const STICK = { pressable: true, calibrationGroup: 'stock-sticks' }
/** The d-pad and the face buttons are one drawing each, over which a single key lights. */
const PRESS_ONLY = { pressable: true, hiddenBase: true }
/**
 * View and menu aren't listed by name in `ASSET_TARGETS`, so this zone is what puts them in the
 * `buttons` group.
 */
const CENTER = {
  zone: 'faceRight',
  pressable: true,
  calibrationGroup: 'stock-center',
  tintOpacity: 0.82,
  tintInset: 0.7,
  skipDepth: true,
  skipRim: true,
} as const

/**
 * Key order is drawing order, so the pressed drawings must follow the whole drawing they light up.
 * They have neither a zone nor a named group and thus keep their own colours. The right bumper
 * ends at 35.6 + 31 = 66.6; its copy behind the shell lies 3.5 lower and reaches 70.1, which
 * covers the seam. The logo's `preserveLuminance` goes with the gradient limit on the Xbox light
 * group, so the two should change together.
 */
const stockAssets = {
  'xbox-stock-shell': art('base-shell', [-98, 34.3, 617, 272], {
    zone: 'base',
    calibrationGroup: 'stock-base',
    tintOpacity: 0.9,
    exactColor: true,
  }),
  'xbox-stock-undercarriage': art('undercarriage', [40, 34.3, 320, 272], { calibrationGroup: 'stock-base' }),
  'xbox-lt-fill-stock': art('left-trigger', [72, 4, 50, 44], SHOULDER),
  'xbox-rt-fill-stock': art('right-trigger', [278, 4, 50, 44], SHOULDER),
  'xbox-lb-stock': art('left-bumper', [21.3, 35.6, 178, 31], SHOULDER),
  'xbox-rb-stock': art('right-bumper', [200.7, 35.6, 178, 31], {
    ...SHOULDER,
    seamUnderlapY: 3.5,
    seamUnderlapBehind: 'xbox-stock-shell',
  }),
  'xbox-ls-stock': art('left-stick', [72.2, 79, 54, 54], STICK),
  'xbox-rs-stock': art('right-stick', [220.4, 132.1, 54, 54], STICK),
  'xbox-dpad-stock': art('dpad', DPAD_BOX, {
    zone: 'dpad',
    calibrationGroup: 'stock-dpad',
    tintOpacity: 0.88,
  }),
  'xbox-dpad-up-stock': art('dpad-up', DPAD_BOX, PRESS_ONLY),
  'xbox-dpad-right-stock': art('dpad-right', DPAD_BOX, PRESS_ONLY),
  'xbox-dpad-down-stock': art('dpad-down', DPAD_BOX, PRESS_ONLY),
  'xbox-dpad-left-stock': art('dpad-left', DPAD_BOX, PRESS_ONLY),
  'xbox-face-buttons-stock': art('face-buttons', FACE_BOX, {
    zone: 'faceRight',
    calibrationGroup: 'stock-face',
    tintOpacity: 0.9,
  }),
  'xbox-face-y-stock': art('face-y-cluster', FACE_BOX, PRESS_ONLY),
  'xbox-face-b-stock': art('face-b-cluster', FACE_BOX, PRESS_ONLY),
  'xbox-face-a-stock': art('face-a-cluster', FACE_BOX, PRESS_ONLY),
  'xbox-face-x-stock': art('face-x-cluster', FACE_BOX, PRESS_ONLY),
  'xbox-view-stock': art('select-button', [162, 96, 20, 20], CENTER),
  'xbox-menu-stock': art('start-button', [218, 96, 20, 20], CENTER),
  'xbox-logo-light-stock': art('xbox-logo-light', [185, 58, 30, 30], {
    zone: 'light',
    calibrationGroup: 'stock-light',
    tintOpacity: 0.78,
    glowMode: 'alphaShadow',
    glowOpacityScale: 0.7,
    lightCoreMode: 'preserveLuminance',
  }),
}

/**
 * There is no `assetId` here because the stick art is linked as `stockId` in the visual map.
 */
const STICK_MOTION = { maxOffset: 16, dotR: 15 }

/** In the shell's own frame of 1157 by 812. */
const elements = [
  control('xbox-lt-fill', 'trigger_left', rect([165.1, -90.4, 149.3, 131.3]), 'shoulders'),
  control('xbox-rt-fill', 'trigger_right', rect([780, -90.4, 149.3, 131.3]), 'shoulders'),
  control('xbox-lb', 'bumper_left', rect([123.3, 3.9, 286.6, 92.5]), 'shoulders'),
  control('xbox-rb', 'bumper_right', rect([684.5, 3.9, 286.6, 92.5]), 'shoulders'),
  control('xbox-dup', 'dpad_up', rect([378.8, 296.4, 53.7, 53.7], 10), 'dpad'),
  control('xbox-ddown', 'dpad_down', rect([378.8, 394.9, 53.7, 53.7], 10), 'dpad'),
  control('xbox-dleft', 'dpad_left', rect([329.6, 345.7, 53.7, 53.7], 10), 'dpad'),
  control('xbox-dright', 'dpad_right', rect([428.1, 345.7, 53.7, 53.7], 10), 'dpad'),
  stick('xbox-ls', 'left', circle(246.3, 214, 80.6), STICK_MOTION),
  stick('xbox-rs', 'right', circle(688.7, 372.5, 80.6), STICK_MOTION),
  control('xbox-x', 'primary', circle(767.5, 208.4, 41.8), 'face-buttons'),
  control('xbox-y', 'secondary', circle(848.1, 127.8, 41.8), 'face-buttons'),
  control('xbox-b', 'cancel', circle(928.7, 208.4, 41.8), 'face-buttons'),
  control('xbox-a', 'confirm', circle(848.1, 289, 41.8), 'face-buttons'),
  control('xbox-view', 'back', circle(463.6, 214, 29.9), 'center'),
  control('xbox-menu', 'options', circle(630.7, 214, 29.9), 'center'),
  control('xbox-logo', 'home', circle(547.2, 115.5, 44.8), 'center'),
]

/**
 * A point of an element reaches the scene by scaling, then shifting. The left stick's centre x
 * gives 246.3 * 0.335 + 16.7 = 99.2, the middle of art that starts at 72.2 and is 54 wide.
 * Changing `frame` therefore shifts all anchors against the art. In the pressed map, the d-pad and
 * face entries are needed because no art is called `xbox-dup-stock` or `xbox-a-stock`. The logo
 * needs one as well: its art has another name and isn't marked pressable.
 */
export const xbox: PadProfile = {
  id: 'xbox',
  displayName: 'Xbox Controller',
  detection: ['xbox', 'xinput'],
  skins: { stock: { displayName: 'Stock' } },
  mapping: standardMapping({
    0: 'a',
    1: 'b',
    2: 'x',
    3: 'y',
    4: 'lb',
    5: 'rb',
    8: 'back',
    9: 'menu',
    16: 'guide',
  }),
  layout: {
    viewBox: '0 0 400 342',
    frame: { scale: 0.335, x: 16.7, y: 34.3 },
    elements,
    runtime: {
      stockAssets,
      stockPressedMap: {
        ...namesakes(elements, stockAssets),
        'xbox-dup': 'xbox-dpad-up-stock',
        'xbox-ddown': 'xbox-dpad-down-stock',
        'xbox-dleft': 'xbox-dpad-left-stock',
        'xbox-dright': 'xbox-dpad-right-stock',
        'xbox-a': 'xbox-face-a-stock',
        'xbox-b': 'xbox-face-b-stock',
        'xbox-x': 'xbox-face-x-stock',
        'xbox-y': 'xbox-face-y-stock',
        'xbox-logo': 'xbox-logo-light-stock',
      },
      visualMap: {
        buttons: {
          ...commonButtons('xbox'),
          faceSouth: 'xbox-a',
          faceEast: 'xbox-b',
          faceWest: 'xbox-x',
          faceNorth: 'xbox-y',
          l1: 'xbox-lb',
          r1: 'xbox-rb',
          back: 'xbox-view',
          options: 'xbox-menu',
          ps: 'xbox-logo',
        },
        triggers: { l2: 'xbox-lt-fill', r2: 'xbox-rt-fill' },
        sticks: {
          left: { elementId: 'xbox-ls', stockId: 'xbox-ls-stock' },
          right: { elementId: 'xbox-rs', stockId: 'xbox-rs-stock' },
        },
      },
      baseParts: { 'xbox-stock-shell': { x: 0, y: 0, width: 1157, height: 812 } },
    },
  },
}
