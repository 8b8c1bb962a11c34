import type { Box, Circle, PadProfile, StockAsset } from '#contracts/controller/pad-profile.ts'
import type { Part } from './layers.ts'
import { carry, type PadLayouts } from './layouts.ts'
import { setRectAttrs } from './write.ts'

const boxOf = (shape: Box | Circle): Box =>
  'cx' in shape
    ? { x: shape.cx - shape.r, y: shape.cy - shape.r, width: 2 * shape.r, height: 2 * shape.r }
    : shape

/** The box that a control's shape gives its art. Circles leave their art alone, unless they name it. */
function controlBoxes(layouts: PadLayouts): Record<string, Box> {
  const { base, dpad, shoulders, center, faceButtons, sticks } = layouts
  const boxes: Record<string, Box> = { ...base, ...dpad, ...shoulders, ...center }
  for (const [id, shape] of Object.entries(faceButtons)) if ('x' in shape) boxes[id] = shape
  for (const stick of Object.values(sticks)) if (stick.imageId) boxes[stick.imageId] = boxOf(stick)
  return boxes
}

/**
 * Where the art is drawn: on its own box, unless its control was moved, which it then follows. It doesn't take the
 * control's box itself, since an Xbox arrow is a small shape whose art is as large as the whole d-pad.
 */
export function placedAssets(
  profile: PadProfile,
  layouts: PadLayouts,
  defaults: PadLayouts,
): Record<string, StockAsset> {
  const { stockPressedMap } = profile.layout.runtime
  const placed = { ...layouts.stock }
  const follow = (id: string, from: Box, to: Box) => {
    const asset = defaults.stock[id]
    const moved = from.x !== to.x || from.y !== to.y || from.width !== to.width || from.height !== to.height
    if (asset && moved) placed[id] = carry(asset, from, to)
  }
  for (const [id, asset] of Object.entries(defaults.stock)) {
    // Art that shows only when pressed is in no calibration group: it stays over the drawing whose box it shares.
    const whole =
      asset.hiddenBase &&
      Object.entries(defaults.stock).find(([, other]) => other.x === asset.x && other.y === asset.y)
    if (whole) follow(id, whole[1], layouts.stock[whole[0]]!)
  }
  const before = controlBoxes(defaults)
  for (const [id, box] of Object.entries(controlBoxes(layouts))) {
    if (before[id]) follow(stockPressedMap[id] ?? (placed[id] ? id : `${id}-stock`), before[id], box)
  }
  return placed
}

export function placePart({ own, seam, glyph }: Part, asset: StockAsset): void {
  for (const layer of [...own.boxed, glyph]) setRectAttrs(layer, asset)
  for (const layer of seam?.boxed ?? [])
    setRectAttrs(layer, { ...asset, y: asset.y + (asset.seamUnderlapY ?? 0) })
}
