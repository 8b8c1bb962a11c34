import type { StockAsset } from '#contracts/controller/pad-profile.ts'
import { getStockColorCarrierMode, getStockThemeGroupId } from '#contracts/controller/stock-theme-groups.ts'
import type { ControllerType, ThemeGroupId } from '#contracts/settings/controller-overlay.ts'
import { type Attributes, svg } from '../../shared/svg.ts'
import { createErodeFilter, createTintFilter } from './filters.ts'
import { createGlyph } from './glyphs.ts'

/** The layers of a drawing by its zone, from the bottom up. It goes without those that its own fields rule out. */
const LAYERS = {
  none: ['base', 'carrier', 'detail', 'gradient'],
  base: ['base', 'depth', 'carrier', 'detail', 'gradient'],
  dpad: ['base', 'depth', 'carrier', 'detail', 'gradient', 'rim'],
  faceRight: ['base', 'depth', 'carrier', 'detail', 'gradient', 'rim'],
  light: ['lightBase', 'glow', 'lightCarrier', 'detail', 'gradient'],
} as const satisfies Record<NonNullable<StockAsset['zone']> | 'none', string[]>

type LayerName = (typeof LAYERS)[keyof typeof LAYERS][number]

/** One drawing, in all its layers. */
export interface LayerStack
  extends Partial<Record<LayerName | 'finish' | 'press' | 'pressDetail', SVGElement>> {
  /** From the bottom up, without the press layers. */
  art: SVGElement[]
  /** Whatever takes the part's box, down to the pictures inside of masks. */
  boxed: SVGElement[]
}

export interface Part {
  id: string
  group: ThemeGroupId | null
  own: LayerStack
  /** The lowered copy. */
  seam?: LayerStack
  glyph?: SVGElement
  /** On stream, a stick's layers in one group. Moved singly, each would be filtered and blended anew for every frame. */
  cap?: SVGElement
  filters: SVGElement[]
}

export const present = <Item>(...items: Array<Item | undefined>) => items.filter(item => item !== undefined)
export const stacksOf = (part: Part) => present(part.own, part.seam)
export const pressLayersOf = (stack: LayerStack) => present(stack.press, stack.pressDetail)
/** What lies in the scene itself, and so moves with a stick. */
export const layersOf = (part: Part) => present(...part.own.art, ...pressLayersOf(part.own), part.glyph)
export const gradientId = (type: ControllerType, group: ThemeGroupId) => `ctrl-tg-grad-${type}-${group}`

export function createPart(type: ControllerType, id: string, asset: StockAsset): Part {
  const group = getStockThemeGroupId(type, id, asset)
  const tinted = group && asset.zone !== 'light'
  return {
    id,
    group,
    own: createStack(type, id, asset, id),
    seam: asset.seamUnderlapY ? createStack(type, id, asset, `${id}-seam-underlap`) : undefined,
    glyph: createGlyph(id),
    filters: present(
      tinted ? createTintFilter(id, asset.tintInset) : undefined,
      asset.tintInset ? createErodeFilter(id, asset.tintInset) : undefined,
    ),
  }
}

/** The ids of the stack's layers begin with `name`. */
function createStack(type: ControllerType, id: string, asset: StockAsset, name: string): LayerStack {
  const stack: LayerStack = { art: [], boxed: [] }
  const boxed = (tag: string, suffix: string, attributes: Attributes) => {
    const node = svg(tag, { id: name + suffix, ...attributes })
    stack.boxed.push(node)
    return node
  }
  const image = (suffix: string, classes: string, attributes?: Attributes) =>
    boxed('image', suffix, { href: asset.href, class: `stock-asset ${classes}`, ...attributes })
  const mask = (suffix: string, attributes?: Attributes) => {
    const shape = boxed('image', `${suffix}-mask-img`, { href: asset.href, ...attributes })
    // A mask's own region is the viewport and a tenth more, which would cut off what lies further out.
    const region = { maskUnits: 'userSpaceOnUse', x: '-50%', y: '-50%', width: '200%', height: '200%' }
    return svg('mask', { id: `${name}${suffix}-mask`, 'mask-type': 'alpha', ...region }, shape)
  }

  if (asset.pressable) {
    stack.press = image('-press', 'stock-pressed-overlay')
    stack.pressDetail = image('-press-detail', 'stock-press-detail')
  }
  if (asset.hiddenBase) return stack

  const group = getStockThemeGroupId(type, id, asset)
  const isExact = getStockColorCarrierMode(type, id, asset) === 'exact'
  const detail = `stock-exact-detail stock-exact-detail-${asset.exactColor ? 'lifted' : 'neutral'}`
  const draw: Record<LayerName, () => SVGElement | null | false> = {
    base: () => image('', 'stock-base'),
    lightBase: () => image('', 'stock-light-base'),
    glow: () =>
      image('-glow', asset.glowMode ? 'stock-light-glow stock-light-glow-alpha' : 'stock-light-glow'),
    depth: () => !asset.skipDepth && image('-depth', 'stock-depth-shadow'),
    // The flat colour.
    carrier: () => group && image('-tint', 'stock-tint-overlay', { filter: `url(#stock-tint-filter-${id})` }),
    lightCarrier: () =>
      image('-core', isExact ? 'stock-tint-overlay stock-tint-light' : 'stock-light-core-detail'),
    // The drawing's own shading, over the flat colour.
    detail: () => isExact && image('-exact-detail', detail),
    // Takes the place of the flat colour and its shading.
    gradient: () =>
      isExact &&
      svg(
        'g',
        { id: `${name}-grad`, class: 'stock-group-grad', style: 'display: none' },
        mask('-grad', asset.tintInset ? { filter: `url(#stock-grad-erode-${id})` } : {}),
        boxed('rect', '-grad-rect', {
          mask: `url(#${name}-grad-mask)`,
          fill: `url(#${gradientId(type, group!)})`,
        }),
        image('-grad-detail', detail),
      ),
    rim: () => !asset.skipRim && image('-rim', 'stock-rim-overlay'),
  }
  for (const layer of LAYERS[asset.zone ?? 'none']) {
    const node = draw[layer]()
    if (!node) continue
    stack[layer] = node
    stack.art.push(node)
  }
  if (group === 'shell') {
    stack.finish = boxed('rect', '-finish', {
      class: 'stock-shell-finish',
      mask: `url(#${name}-finish-mask)`,
      style: 'display: none',
    })
    stack.art.push(svg('g', {}, mask('-finish'), stack.finish))
  }
  return stack
}

/**
 * On stream (`split`), what input changes lies in a group of its own, so that the blended rest is drawn once and
 * kept. Elsewhere the scene is flat, and calibration can raise any part.
 */
export function arrangeParts(
  type: ControllerType,
  parts: Part[],
  assets: Record<string, StockAsset>,
  split: boolean,
): SVGElement {
  const scene = svg('g', { id: `${type}-stock-scene`, class: 'stock-only' })
  const section = (name: string) =>
    split ? scene.appendChild(svg('g', { id: `${type}-stock-${name}`, class: `stock-${name}` })) : scene
  const underlay = section('underlay-dynamic')
  const still = section('static')
  const dynamic = section('dynamic')

  for (const part of parts) {
    const { id, own, seam, glyph } = part
    const asset = assets[id]!
    if (seam) {
      const copy = svg('g', { id: `${id}-seam-underlap-stack` }, ...seam.art, ...pressLayersOf(seam))
      const above = [...underlay.children].find(layer => layer.id === asset.seamUnderlapBehind)
      underlay.insertBefore(copy, above ?? null)
    }
    if (split && asset.calibrationGroup?.endsWith('sticks')) {
      part.cap = dynamic.appendChild(svg('g', { id: `${id}-cap` }, ...own.art, ...pressLayersOf(own)))
    } else {
      still.append(...own.art)
      dynamic.append(...pressLayersOf(own), ...(split ? [] : present(glyph)))
    }
  }
  if (split) dynamic.append(...present(...parts.map(part => part.glyph)))
  return scene
}
