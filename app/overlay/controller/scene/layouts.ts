import type {
  Box,
  Circle,
  ElementGroup,
  GlyphBox,
  LayoutElement,
  PadProfile,
  StockAsset,
} from '#contracts/controller/pad-profile.ts'
import { normalizeLayoutPrecision } from '#contracts/controller/pad-profile.ts'

export interface StickBox extends Circle {
  dotR: number
  baseId: string
  dotId: string
  imageId?: string
}

/** Where everything of a pad lies, in scene units. All but `stock` bear the names that calibration saves them by. */
export interface PadLayouts {
  stock: Record<string, StockAsset>
  base: Record<string, Box>
  glow: Record<string, Box>
  dpad: Record<string, Box>
  shoulders: Record<string, Box>
  center: Record<string, Box>
  faceButtons: Record<string, Box | Circle>
  faceGlyphs: Record<string, GlyphBox>
  sticks: Record<string, StickBox>
}

const FACE_ACTIONS = ['confirm', 'cancel', 'primary', 'secondary']
const UNIT: Box = { x: 0, y: 0, width: 1, height: 1 }

/** Where `shape` goes when `from` is moved and stretched to lie on `to`. */
export function carry<Shape extends Box | Circle>(shape: Shape, from: Box, to: Box): Shape {
  const [scaleX, scaleY] = [to.width / from.width, to.height / from.height]
  const mapX = (x: number) => to.x + (x - from.x) * scaleX
  const mapY = (y: number) => to.y + (y - from.y) * scaleY
  const old: Box | Circle = shape
  const moved =
    'cx' in old
      ? { cx: mapX(old.cx), cy: mapY(old.cy), r: (old.r * (scaleX + scaleY)) / 2 }
      : { x: mapX(old.x), y: mapY(old.y), width: old.width * scaleX, height: old.height * scaleY }
  return { ...shape, ...normalizeLayoutPrecision(moved) }
}

function inScene<Shape extends Box | Circle>({ frame }: PadProfile['layout'], shape: Shape): Shape {
  return frame
    ? carry(shape, UNIT, { x: frame.x, y: frame.y, width: frame.scale, height: frame.scale })
    : shape
}

/** Where the profile puts an element, in scene units. */
export function shapeInScene(layout: PadProfile['layout'], { shape }: LayoutElement): Box | Circle {
  if (shape.type === 'circle') return inScene(layout, { cx: shape.cx, cy: shape.cy, r: shape.r })
  return inScene(layout, { x: shape.x, y: shape.y, width: shape.w, height: shape.h })
}

/** A fresh copy of the profile's boxes. */
export function createLayouts({ id: type, layout }: PadProfile): PadLayouts {
  const { elements, runtime } = layout
  const rects: Record<ElementGroup, Record<string, Box>> = {
    dpad: {},
    shoulders: {},
    center: {},
    'face-buttons': {},
  }
  const faceButtons: PadLayouts['faceButtons'] = {}
  const sticks: PadLayouts['sticks'] = {}
  for (const element of elements) {
    const { id, action = '', calibrationGroup, motion } = element
    const shape = shapeInScene(layout, element)
    if (FACE_ACTIONS.includes(action)) faceButtons[id] = shape
    else if ('x' in shape && calibrationGroup) rects[calibrationGroup][id] = shape
    else if ('cx' in shape && motion) {
      sticks[id] = {
        ...shape,
        dotR: motion.dotR ?? 10,
        baseId: `${id}-base`,
        dotId: motion.dotId,
        imageId: motion.assetId,
      }
    }
  }
  const baseParts =
    runtime.baseParts ?? (runtime.baseImage ? { [`${type}-base-image`]: runtime.baseImage } : {})

  return structuredClone({
    stock: runtime.stockAssets,
    base: Object.fromEntries(Object.entries(baseParts).map(([id, box]) => [id, inScene(layout, box)])),
    glow: runtime.controllerGlow ? { [`${type}-controller-glow`]: runtime.controllerGlow } : {},
    dpad: rects.dpad,
    shoulders: rects.shoulders,
    center: rects.center,
    faceButtons,
    faceGlyphs: runtime.faceGlyphs ?? {},
    sticks,
  })
}

/** The keys that calibration saves stock art by, and the group of art that each holds. */
export const STOCK_CALIBRATION_KEYS = {
  stockBase: 'stock-base',
  stockLight: 'stock-light',
  stockDpad: 'stock-dpad',
  stockShoulders: 'stock-shoulders',
  stockCenter: 'stock-center',
  stockFace: 'stock-face',
  stockSticks: 'stock-sticks',
} as const

/** Lets the groups that were never saved follow the Xbox shell, wherever it now lies. Other pads are left alone. */
export function seedXboxLayoutsFromShell(
  profile: PadProfile,
  layouts: PadLayouts,
  isSaved: (key: string) => boolean,
): void {
  const defaults = createLayouts(profile)
  const from = defaults.stock['xbox-stock-shell']
  if (!from) return
  const to = { ...layouts.stock['xbox-stock-shell']! }

  for (const [key, group] of Object.entries(STOCK_CALIBRATION_KEYS)) {
    if (isSaved(key)) continue
    for (const [id, asset] of Object.entries(defaults.stock)) {
      if (asset.calibrationGroup === group) Object.assign(layouts.stock[id]!, carry(asset, from, to))
    }
  }
  for (const key of ['dpad', 'shoulders', 'center', 'faceButtons', 'sticks'] as const) {
    if (isSaved(key)) continue
    for (const [id, shape] of Object.entries<Box | Circle | StickBox>(defaults[key])) {
      const dot = 'dotR' in shape ? { dotR: carry({ ...shape, r: shape.dotR }, from, to).r } : {}
      Object.assign(layouts[key][id]!, carry(shape, from, to), dot)
    }
  }
}
