import { svg } from '../../shared/svg.ts'

const STROKED = {
  fill: 'none',
  stroke: '#ffffff',
  'stroke-width': 3.2,
  'stroke-linecap': 'round',
  'stroke-linejoin': 'round',
}

const arrow = (viewBox: string, d: string) => ({ viewBox, tag: 'path', attributes: { d, fill: '#ffffff' } })
const symbol = (tag: string, shape: object) => ({
  viewBox: '0 0 65 65',
  tag,
  attributes: { ...shape, ...STROKED },
})

/** White marks that lie above every colour and every press. */
export const STOCK_GLYPH_LAYOUT: Record<string, ReturnType<typeof arrow | typeof symbol>> = {
  'ps5-dup-stock': arrow('0 0 64 79', 'M24.1007 26L31.6007 18L39.1007 26H24.1007Z'),
  'ps5-ddown-stock': arrow('0 0 64 80', 'M39.1085 48.2035L31.6085 56.4083L24.1085 48.2035L39.1085 48.2035Z'),
  'ps5-dleft-stock': arrow('0 0 76 67', 'M27 37.9474L19 30.2554L27 22.5634L27 37.9474Z'),
  'ps5-dright-stock': arrow('0 0 76 67', 'M49.0039 22.5632L57.0039 30.2553L49.0039 37.9473L49.0039 22.5632Z'),
  'ps5-cross-stock': symbol('path', { d: 'M17.4454 18.1488L48 48.4632M48 18.1488L17.4454 48.4632' }),
  'ps5-circle-stock': symbol('circle', { cx: 32.5, cy: 32.5, r: 18.495 }),
  'ps5-square-stock': symbol('rect', { x: 16.9047, y: 16.9048, width: 31.1905, height: 31.1905 }),
  'ps5-triangle-stock': symbol('path', { d: 'M15 43L32.5 14L50 43H32.5H15Z' }),
}

export function createGlyph(assetId: string): SVGElement | undefined {
  const glyph = STOCK_GLYPH_LAYOUT[assetId]
  if (!glyph) return undefined
  const frame = { id: `${assetId}-glyph`, class: 'stock-asset stock-protected-glyph', viewBox: glyph.viewBox }
  return svg('svg', frame, svg(glyph.tag, glyph.attributes))
}
