import type { LayoutElement, PadProfile } from '#contracts/controller/pad-profile.ts'
import { svg } from '../../shared/svg.ts'
import { type PadLayouts, shapeInScene } from './layouts.ts'
import { setAttributes, setCircleAttrs, setRectAttrs } from './write.ts'

/** The outline of a pad: one shape a control. The audience never sees it; calibration shows it and moves it. */

const PS5_GLYPHS = { cross: '×', circle: '○', square: '□', triangle: '△' }

function createAnchors(layout: PadProfile['layout'], element: LayoutElement): SVGElement[] {
  const { id, shape, motion } = element
  const place = { class: 'btn', ...shapeInScene(layout, element) }
  if (shape.type === 'rect') return [svg('rect', { id, ...place, rx: shape.rx * (layout.frame?.scale ?? 1) })]
  const ids = motion ? [`${id}-base`, id, motion.dotId] : [id]
  return ids.map(id => svg('circle', { id, ...place }))
}

export function createOutline({ id: type, layout }: PadProfile): SVGElement {
  const anchors = layout.elements.flatMap(element => createAnchors(layout, element))
  if (type !== 'ps5') return svg('g', { id: `${type}-outline-scene`, class: 'outline-only' }, ...anchors)

  const picture = (id: string, file: string) =>
    svg('image', { id, href: `/images/controllers/ps5/outline/${file}.svg` })
  const glyphs = Object.entries(PS5_GLYPHS).map(([name, mark]) =>
    svg('text', { id: `ps5-${name}-glyph` }, mark),
  )
  return svg(
    'g',
    { id: 'ps5-outline-scene' },
    picture('ps5-base-image', 'ps5-base'),
    picture('ps5-controller-glow', 'ps5-glow'),
    // The glyphs' boxes are measured from a point this far from the scene's origin.
    svg(
      'g',
      { id: 'ps5-overlay-layer' },
      ...anchors,
      svg('g', { transform: 'translate(-7.4 -58)' }, ...glyphs),
    ),
  )
}

export function placeOutline(outline: SVGElement, layouts: PadLayouts): void {
  const find = (id: string) => outline.querySelector<SVGElement>(`#${id}`)
  const { base, glow, dpad, shoulders, center, faceButtons } = layouts
  for (const [id, shape] of Object.entries({
    ...base,
    ...glow,
    ...dpad,
    ...shoulders,
    ...center,
    ...faceButtons,
  })) {
    if ('cx' in shape) setCircleAttrs(find(id), shape)
    else setRectAttrs(find(id), shape)
  }
  for (const [id, { x, y, size }] of Object.entries(layouts.faceGlyphs))
    setAttributes(find(id), { x, y, 'font-size': size })
  for (const [id, stick] of Object.entries(layouts.sticks)) {
    setCircleAttrs(find(id), stick)
    setCircleAttrs(find(stick.baseId), stick)
    setCircleAttrs(find(stick.dotId), { ...stick, r: stick.dotR })
  }
}
