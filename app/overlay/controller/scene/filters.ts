import { type Attributes, svg } from '../../shared/svg.ts'

/** The filters and finish gradients that all pads share. */

const region = (margin: number) => ({
  x: `-${margin}%`,
  y: `-${margin}%`,
  width: `${100 + 2 * margin}%`,
  height: `${100 + 2 * margin}%`,
})

const filter = (id: string, steps: SVGElement[], margin = 20) =>
  svg('filter', { id, ...region(margin), 'color-interpolation-filters': 'sRGB' }, ...steps)

/** One colour in the shape of `mask`. */
const flood = (id: string, color: string, mask = 'SourceAlpha') => [
  svg('feFlood', { id, 'flood-color': color }),
  svg('feComposite', { operator: 'in', in2: mask, result: 'flat' }),
]

const erode = (radius: number) =>
  svg('feMorphology', { in: 'SourceAlpha', operator: 'erode', radius, result: 'eroded' })
const blur = (stdDeviation: number, result: string) =>
  svg('feGaussianBlur', { in: 'flat', stdDeviation, result })
const screen = (top: string, below: string) =>
  svg('feBlend', { mode: 'screen', in: top, in2: below, result: 'glow' })

function glow(name: string, halo: number, bloom: number, edge: number): SVGElement {
  const blurs = [blur(halo, 'halo'), blur(bloom, 'bloom'), blur(edge, 'edge')]
  const blends = [screen('bloom', 'halo'), screen('edge', 'glow'), screen('flat', 'glow')]
  return filter(`${name}-filter`, [...flood(`${name}-flood`, '#39bdf8'), ...blurs, ...blends], 40)
}

function lightDetail(): SVGElement {
  const luminance = '0.2126 0.7152 0.0722 0 0 '
  const gamma = { type: 'gamma', amplitude: 1.1, exponent: 0.78, offset: 0 }
  return filter('stock-light-detail-filter', [
    ...flood('stock-light-detail-flood', '#39bdf8'),
    svg('feColorMatrix', { in: 'SourceGraphic', values: `${luminance.repeat(3)}0 0 0 1 0` }),
    svg('feComponentTransfer', {}, ...['R', 'G', 'B'].map(channel => svg(`feFunc${channel}`, gamma))),
    svg('feBlend', { mode: 'multiply', in2: 'flat' }),
  ])
}

const depthShadow = () =>
  filter('stock-depth-shadow-filter', [
    erode(2.2),
    svg('feComposite', { in: 'SourceAlpha', in2: 'eroded', operator: 'out', result: 'band' }),
    ...flood('stock-depth-shadow-flood', '#05070d', 'band'),
    blur(1.2, 'shadow'),
  ])

/**
 * Colour covers a drawing as far as the drawing is opaque. So outlines and letters are drawn nearly clear, and only
 * the bottom layer makes them solid: a white pad keeps its shape over a white game.
 */
const ink = () =>
  filter(
    'stock-ink-filter',
    [svg('feComponentTransfer', {}, svg('feFuncA', { type: 'linear', slope: 6 }))],
    2,
  )

/**
 * Turns grey into black that is as clear as the grey was light, which darkens exactly as multiplying by it would.
 * A blend mode among the layers that input changes makes every frame of a moving stick several times as dear.
 */
const shade = () =>
  filter('stock-shade-filter', [
    svg('feColorMatrix', { values: `${'0 0 0 0 0 '.repeat(3)}-1 0 0 0 1` }),
    svg('feComposite', { operator: 'in', in2: 'SourceAlpha' }),
  ])

type Stop = [offset: number, color: string, opacity: number]

function finish(id: string, tag: string, geometry: Attributes, ...stops: Stop[]): SVGElement {
  const nodes = stops.map(([offset, color, opacity]) =>
    svg('stop', { offset, 'stop-color': color, 'stop-opacity': opacity }),
  )
  return svg(tag, { id: `ctrl-finish-${id}`, ...geometry }, ...nodes)
}

export function createSharedDefinitions(): SVGElement {
  const definitions = svg(
    'defs',
    {},
    ink(),
    shade(),
    filter('stock-light-filter', flood('stock-light-flood', '#39bdf8')),
    lightDetail(),
    filter('stock-button-rim-filter', flood('stock-button-rim-flood', '#7a1111')),
    glow('stock-light-glow', 12, 8, 2.5),
    glow('stock-light-glow-alpha', 6.5, 4.5, 1.4),
    depthShadow(),
    filter('stock-pressed-filter', flood('stock-pressed-flood', '#ffffff')),
    finish(
      'fade',
      'linearGradient',
      { x2: 0, y2: 1 },
      [0, '#fff', 0.55],
      [0.45, '#fff', 0],
      [1, '#000', 0.9],
    ),
    finish('dusk', 'linearGradient', { x2: 1, y2: 1 }, [0, '#fff', 0.45], [0.5, '#fff', 0], [1, '#000', 0.8]),
    finish(
      'sheen',
      'radialGradient',
      { cx: 0.3, cy: 0.22, r: 0.75 },
      [0, '#fff', 0.7],
      [0.55, '#fff', 0],
      [1, '#000', 0.25],
    ),
  )
  return svg('svg', { class: 'ctrl-definitions', 'aria-hidden': 'true' }, definitions)
}

export function createTintFilter(assetId: string, inset = 0): SVGElement {
  const id = `stock-tint-filter-${assetId}`
  const mask = inset > 0 ? [erode(inset)] : []
  return filter(id, [...mask, ...flood(`${id}-flood`, '#608fd4', inset > 0 ? 'eroded' : 'SourceAlpha')])
}

export const createErodeFilter = (assetId: string, inset: number) =>
  filter(`stock-grad-erode-${assetId}`, [erode(inset)])
