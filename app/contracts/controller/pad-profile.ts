import type { ControllerType, LegacyColorZones } from '../settings/controller-overlay.ts'
import type { ButtonField } from './controller-state.ts'

export const ACTIONS = {
  digital: [
    'confirm',
    'cancel',
    'primary',
    'secondary',
    'menu',
    'options',
    'home',
    'share',
    'back',
    'touchpad',
    'mute',
    'dpad_up',
    'dpad_down',
    'dpad_left',
    'dpad_right',
    'bumper_left',
    'bumper_right',
    'stick_left_press',
    'stick_right_press',
  ],
  analog: ['trigger_left', 'trigger_right'],
  sticks: ['stick_left', 'stick_right'],
} as const
export type PadAction = (typeof ACTIONS)[keyof typeof ACTIONS][number]

export type Side = 'left' | 'right'

export interface Box {
  x: number
  y: number
  width: number
  height: number
}

export interface Circle {
  cx: number
  cy: number
  r: number
}

export interface GlyphBox {
  x: number
  y: number
  size: number
}

export interface RectShape {
  type: 'rect'
  x: number
  y: number
  w: number
  h: number
  rx: number
}

export interface CircleShape extends Circle {
  type: 'circle'
}

export type ElementGroup = 'shoulders' | 'dpad' | 'face-buttons' | 'center'

/** A control of the pad. Its shape is the anchor that calibration moves; what the audience sees is stock art. */
export interface LayoutElement {
  id: string
  kind: 'button' | 'trigger' | 'stick' | 'static'
  action?: PadAction
  shape: RectShape | CircleShape
  calibrationGroup?: ElementGroup
  motion?: { dotId: string; maxOffset: number; dotR?: number; assetId?: string }
  pressAction?: PadAction
}

/** One drawing of the pad, and its box in the scene. */
export interface StockAsset extends Box {
  href: string
  /** Chooses the depth, rim and glow layers, and the theme group of art that no group names. */
  zone: keyof LegacyColorZones | null
  pressable: boolean
  /** A name that ends in `sticks` marks art that moves with input. */
  calibrationGroup: string | null
  /** The most that a carrier which isn't exact covers. */
  tintOpacity: number | null
  /** Dark art, whose shading is lifted before it is laid over the colour. */
  exactColor?: boolean
  /** Shows only while pressed. */
  hiddenBase?: boolean
  /** A copy this much lower, behind the named asset, closes the seam between the two. */
  seamUnderlapY?: number
  seamUnderlapBehind?: string
  /** The colour stays this far from the art's edge. */
  tintInset?: number
  skipDepth?: boolean
  skipRim?: boolean
  glowMode?: 'alphaShadow'
  glowOpacityScale?: number
  lightCoreMode?: 'preserveLuminance'
}

export interface VisualMap {
  buttons: Partial<Record<ButtonField, string>>
  triggers: { l2: string; r2: string }
  /** `stockId` art moves by a fixed travel, `assetId` art by its element's `maxOffset`. */
  sticks: Record<Side, { elementId: string; stockId?: string; assetId?: string }>
}

export interface RuntimeLayout {
  /** In drawing order. */
  stockAssets: Record<string, StockAsset>
  /** From an element to the art that lights for it. */
  stockPressedMap: Record<string, string>
  visualMap: VisualMap
  baseParts?: Record<string, Box>
  baseImage?: Box
  controllerGlow?: Box
  faceGlyphs?: Record<string, GlyphBox>
}

export interface PadMapping {
  /** From the index of a Gamepad button to its name. */
  buttons: Record<number, string>
  triggers: { leftButtonIndex: number; rightButtonIndex: number }
  axes: Record<Side, { x: number; y: number }>
}

export interface PadProfile {
  id: ControllerType
  displayName: string
  /** Looked for in the lower-cased Gamepad id. */
  detection: string[]
  skins: { stock: { displayName: string }; outline?: { displayName: string } }
  layout: {
    viewBox: string
    /** Leads from the frame of `elements` and `baseParts` into the scene, where the two differ. */
    frame?: { scale: number; x: number; y: number }
    elements: LayoutElement[]
    runtime: RuntimeLayout
  }
  mapping: PadMapping
}

export const LAYOUT_PRECISION_DIGITS = 1

/** A copy in which every number, at any depth, is rounded. */
export function normalizeLayoutPrecision<Value>(value: Value, digits = LAYOUT_PRECISION_DIGITS): Value {
  const copy = (inner: unknown): unknown => {
    if (typeof inner === 'number') return Math.round(inner * 10 ** digits) / 10 ** digits
    if (Array.isArray(inner)) return inner.map(copy)
    if (typeof inner !== 'object' || inner === null) return inner
    return Object.fromEntries(Object.entries(inner).map(([key, member]) => [key, copy(member)]))
  }
  return copy(value) as Value
}
